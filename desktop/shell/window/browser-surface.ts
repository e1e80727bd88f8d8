import {
  type ApplicationWindow,
  openApplicationWindow,
  type WindowPlacement,
} from '../browser/application-window.js';
import type { ShellWindowOptions } from '../desktop-shell.js';
import type { PageServer } from '../session/page-server.js';
import type { WindowAccess } from '../session/window-access.js';
import type { ManagedWindow } from './shell-window.js';
import type { WindowSurface } from './window-surface.js';

/** A browser that fails sooner than this is not started again, lest it flicker for ever. */
const SHORTEST_LIFE_MS = 5000;

type BrowserSurfaceOptions = {
  browserPath: string;
  profileDir: string;
  browserFlags: string[];
  options: ShellWindowOptions;
  access: WindowAccess;
  pageServer: PageServer;
  managed: () => ManagedWindow;
  finishBeforeEnd: (work: Promise<unknown>) => void;
  /** False once a browser has not started: the next one would not, either, and let the user wait again. */
  canStart: () => boolean;
  onNoBrowser: (error: unknown) => void;
  /** Where the user then finds the page. */
  tab: WindowSurface;
};

/** Draws a window with a browser, which starts when the window is first shown with a page. */
export function createBrowserSurface(surface: BrowserSurfaceOptions): WindowSurface {
  const {
    browserPath,
    profileDir,
    browserFlags,
    options,
    access,
    pageServer,
    managed,
    finishBeforeEnd,
    canStart,
    onNoBrowser,
    tab,
  } = surface;
  let opening: Promise<ApplicationWindow | null> | null = null;
  let pageUrl: string | null = null;
  /** Kept for the next opening. */
  let placement: WindowPlacement | null = null;

  async function load(url: string): Promise<void> {
    pageUrl = url;
    if (opening || managed().window.isVisible()) await navigate(url);
    // There is nothing to paint before the window is there, and nothing that could flash.
    else setImmediate(managed().painted);
  }

  async function navigate(url: string): Promise<void> {
    const window = await open(url);
    if (!window) {
      managed().isTab = true;
      return tab.load(url);
    }
    try {
      await window.navigate(access.issueAddress(managed(), url));
    } catch (error) {
      managed().managedPage.emit('load-failed');
      throw error;
    }
    managed().painted();
  }

  async function open(url: string): Promise<ApplicationWindow | null> {
    if (!opening && !canStart()) return null;
    opening ??= launch(url).catch((error) => {
      opening = null;
      onNoBrowser(error);
      return null;
    });
    return opening;
  }

  async function launch(url: string): Promise<ApplicationWindow> {
    const { managedPage, window } = managed();
    const opened = await openApplicationWindow({
      browserPath,
      profileDir,
      size: options,
      extraFlags: browserFlags,
      firstUrl: new URL('/shell/opening', url).href,
      mayLeave: managedPage.mayNavigate,
      onWindowRequested: managedPage.windowRequested,
      async onClose() {
        await managed().channel.finishWork();
        window.close();
      },
      onPageEvent: managedPage.emit,
    });
    managed().browserPid = opened.pid;
    const openedAt = Date.now();
    opened.ended.then(({ wasClosed }) => {
      opening = null;
      browserEnded(wasClosed, Date.now() - openedAt);
    });
    if (placement) await opened.place(placement);
    return opened;
  }

  /** The page cannot hold back a close before the user has touched it, so the application is asked afterwards. */
  function browserEnded(wasClosed: boolean, lifeMs: number): void {
    const { window } = managed();
    if (wasClosed) window.close();
    if (window.isDestroyed() || !window.isVisible()) return;
    if (wasClosed || lifeMs > SHORTEST_LIFE_MS) show();
    else window.hide();
  }

  function show(): void {
    if (managed().isTab) tab.show();
    else if (opening) withWindow((window) => window.raise());
    else if (pageUrl) navigate(pageUrl).catch(() => {});
  }

  function place(change: WindowPlacement): void {
    placement = change;
    withWindow((window) => window.place(change));
  }

  /** Does nothing before the window is there, and lets a window that just closes miss it. */
  function withWindow(act: (window: ApplicationWindow) => unknown): void {
    opening?.then((window) => window && act(window)).catch(() => {});
  }

  return {
    load,
    loadFile: async (path) => load(await pageServer.fileAddress(path)),
    loadNotice: async (notice) => load(await pageServer.noticeAddress(notice)),
    show,
    hide: () => withWindow((window) => window.place('minimized')),
    focus: () => withWindow((window) => window.raise()),
    focusPage: () => {},
    minimize: () => withWindow((window) => window.place('minimized')),
    restore: () => withWindow((window) => window.raise()),
    maximize: () => place('maximized'),
    setBounds: (bounds) => place(bounds),
    openDeveloperTools: () => withWindow((window) => window.openDeveloperTools()),
    edit: (command) => withWindow((window) => window.edit(command)),
    send: (channel, payload) => managed().channel.send(channel, payload),
    async capture() {
      const window = await opening;
      // Browsers draw nothing for a window that nobody can see, and would keep us waiting.
      if (!window || managed().window.isMinimized()) throw new Error('The window is not on the screen');
      return window.capture();
    },
    // The browser's own menu corrects spelling; the page never hears of it.
    replaceMisspelling: () => {},
    addWordToDictionary: () => {},
    close() {
      // Another start would find the browser's folder still in use.
      if (opening) finishBeforeEnd(opening.then((window) => window?.close()));
    },
  };
}
