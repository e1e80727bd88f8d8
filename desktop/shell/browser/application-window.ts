import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { ShellBounds, ShellEditingRole } from '../desktop-shell.js';
import { closeBrowser, launchBrowser } from './launch-browser.js';

/** A page that dies again so soon is left to the user, lest it load for ever. */
const SHORTEST_LIFE_MS = 10_000;

const CONTROL = 2;
const META = 4;
const SHIFT = 8;

const EDITING_KEYS: Record<ShellEditingRole, { key: string; hasShift?: true }> = {
  undo: { key: 'z' },
  redo: { key: 'z', hasShift: true },
  cut: { key: 'x' },
  copy: { key: 'c' },
  paste: { key: 'v' },
  selectAll: { key: 'a' },
};

export type WindowPlacement = 'normal' | 'minimized' | 'maximized' | ShellBounds;

export type ApplicationWindow = Awaited<ReturnType<typeof openApplicationWindow>>;

type ApplicationWindowOptions = {
  browserPath: string;
  profileDir: string;
  size: { width: number; height: number };
  extraFlags: string[];
  /** What the window shows until its page is navigated; of the page's own origin, else the browser draws a bar. */
  firstUrl: string;
  /** Whether the page may leave for this address of another origin. */
  mayLeave: (url: string) => boolean;
  /** The page asked for a window of its own, which it does not get. */
  onWindowRequested: (url: string) => void;
  /** The user wants to close the window, which stays until `close` is called. */
  onClose: () => void;
  onPageEvent: (event: 'crashed' | 'console-message') => void;
};

/** One browser process that shows one page in a window without tabs and address bar. */
export async function openApplicationWindow(options: ApplicationWindowOptions) {
  const { browserPath, profileDir, size, extraFlags, firstUrl } = options;
  const browser = await launchBrowser({
    browserPath,
    profileDir,
    flags: [`--app=${firstUrl}`, `--window-size=${size.width},${size.height}`, ...extraFlags],
  });
  const { pipe, targetId } = browser;
  let ownOrigin = new URL(firstUrl).origin;
  let isNavigating = false;
  let isClosed = false;
  let aliveSince = 0;

  pipe.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
    const url = isRecord(request) ? String(request.url) : '';
    const leaves = frameId === targetId && new URL(url).origin !== ownOrigin;
    if (leaves && !isNavigating && !options.mayLeave(url))
      run('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    else run('Fetch.continueRequest', { requestId });
  });
  pipe.on('Page.javascriptDialogOpening', ({ type }) => {
    // The page holds every unload back, so this is how a click on the close button arrives here.
    if (type !== 'beforeunload') return;
    run('Page.handleJavaScriptDialog', { accept: isNavigating });
    if (!isNavigating) options.onClose();
  });
  pipe.on('Inspector.targetCrashed', () => {
    options.onPageEvent('crashed');
    const lifeMs = Date.now() - aliveSince;
    aliveSince = Date.now();
    if (lifeMs > SHORTEST_LIFE_MS) run('Page.reload');
  });
  pipe.on('Runtime.consoleAPICalled', () => options.onPageEvent('console-message'));
  pipe.on('Target.targetDestroyed', (target) => {
    if (target.targetId !== targetId) return;
    isClosed = true;
    // On macOS the browser outlives its last window.
    closeBrowser(browser);
  });
  pipe.on('Target.targetInfoChanged', ({ targetInfo }) => refuseSecondPage(targetInfo));
  pipe.on('Target.targetCreated', ({ targetInfo }) => refuseSecondPage(targetInfo));

  await Promise.all([
    send('Page.enable'),
    send('Runtime.enable'),
    send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
  ]);

  /** The browser's own menus, such as "Search for …", open pages of their own. */
  function refuseSecondPage(target: unknown): void {
    if (!isRecord(target) || target.type !== 'page' || target.targetId === targetId) return;
    const url = String(target.url);
    if (url === '' || url === 'about:blank' || url.startsWith('devtools:')) return;
    pipe
      .send('Target.closeTarget', { targetId: target.targetId })
      .then(() => options.onWindowRequested(url))
      // Both events may tell of the same page; the second one finds it closed.
      .catch(() => {});
  }

  function send(method: string, params?: JsonRecord): Promise<JsonRecord> {
    return pipe.send(method, params, browser.sessionId);
  }

  /** For what nobody waits for; a window that is just closing needs it no more. */
  function run(method: string, params?: JsonRecord): void {
    send(method, params).catch(() => {});
  }

  async function place(placement: WindowPlacement): Promise<void> {
    const { windowId } = await pipe.send('Browser.getWindowForTarget', { targetId });
    await pipe.send('Browser.setWindowBounds', { windowId, bounds: toBrowserBounds(placement) });
  }

  /** Brings the window to the front, also out of the task bar, and as large as it was. */
  async function raise(): Promise<void> {
    const { bounds } = await pipe.send('Browser.getWindowForTarget', { targetId });
    if (isRecord(bounds) && bounds.windowState === 'minimized') await place('normal');
    await send('Page.bringToFront');
  }

  return {
    pid: browser.process.pid,
    /** Rejects when the address does not answer. */
    async navigate(url: string): Promise<void> {
      isNavigating = true;
      ownOrigin = new URL(url).origin;
      try {
        const { errorText } = await send('Page.navigate', { url });
        if (errorText) throw new Error(`The page did not load: ${errorText}`);
      } finally {
        isNavigating = false;
      }
    },
    place,
    raise,
    /** Presses the keys of an editing command, so that pages with an undo or a clipboard of their own hear of it, too. */
    async edit(command: ShellEditingRole): Promise<void> {
      const { key, hasShift } = EDITING_KEYS[command];
      const keys = {
        key,
        code: `Key${key.toUpperCase()}`,
        windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0),
        modifiers: (process.platform === 'darwin' ? META : CONTROL) | (hasShift ? SHIFT : 0),
      };
      await send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command], ...keys });
      await send('Input.dispatchKeyEvent', { type: 'keyUp', ...keys });
    },
    openDeveloperTools: () => pipe.send('Target.openDevTools', { targetId }),
    async capture(): Promise<Uint8Array> {
      const { data } = await send('Page.captureScreenshot', { format: 'png' });
      return Buffer.from(String(data), 'base64');
    },
    close: () => closeBrowser(browser),
    /** Tells whether somebody closed the window; else the browser failed. */
    ended: new Promise<{ wasClosed: boolean }>((resolve) => {
      browser.process.once('exit', () => resolve({ wasClosed: isClosed }));
    }),
  };
}

function toBrowserBounds(placement: WindowPlacement): JsonRecord {
  if (typeof placement === 'string') return { windowState: placement };
  const { x, y, width, height } = placement;
  return { left: x, top: y, width, height, windowState: 'normal' };
}
