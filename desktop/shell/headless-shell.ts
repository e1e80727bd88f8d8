/*
 * Plays the desktop in memory: what the application asks of windows, dialogs, clipboard or printer
 * goes into `record` instead of onto a screen. Session, app life, menus and window logic come from
 * the shared modules, and only the surface beneath each window is replaced by one that takes
 * notes. Tests act through `user`, which holds the same arrays and objects as the shell, so these
 * are changed in place and not replaced. Moving to the trash is an exception to the playing, as it
 * does remove the file.
 */
import { randomBytes } from 'node:crypto';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { createAppLife } from './app-life.js';
import { openSealed, sealText } from './credentials/sealing.js';
import type {
  CredentialStore,
  DesktopShell,
  ShellBounds,
  ShellMenuItem,
  ShellPdfOptions,
  ShellPickOptions,
  ShellWindow,
} from './desktop-shell.js';
import { createHeadlessUser } from './headless-user.js';
import { createMenus } from './menu/menus.js';
import { createWebSession } from './session/web-session.js';
import { createShellWindow, type ManagedWindow } from './window/shell-window.js';
import type { WindowSurface } from './window/window-surface.js';

export type HeadlessShell = ReturnType<typeof createHeadlessShell>;

/** What the application did to its windows and to the desktop, oldest first. */
export type HeadlessRecord = {
  /**
   * `payload` is the list of arguments, so a message with one argument has a payload of length
   * one.
   */
  sent: { window: ShellWindow; channel: string; payload: unknown[] }[];
  /** What was asked of a window, such as `maximize` or `show`. */
  windowActions: { window: ShellWindow; action: string }[];
  openedUrls: string[];
  revealedPaths: string[];
  trashedPaths: string[];
  /**
   * Texts and images share one list, in the order of copying.
   */
  copied: (string | Uint8Array)[];
  printed: { html: string; options?: ShellPdfOptions }[];
  dialogs: {
    kind: 'file' | 'folder' | 'save' | 'message';
    title?: string;
    message?: string;
    options: unknown;
  }[];
  /** Null while the process runs. */
  exitCode: number | null;
  isRelaunched: boolean;
};

type HeadlessOptions = {
  isPackaged?: boolean;
  version?: string;
  userDataDir?: string;
  /**
   * Without a value, `primaryWorkArea` gives null.
   */
  workArea?: ShellBounds | null;
  /** Another instance holds the lock. */
  isSecondInstance?: boolean;
  /**
   * Only an explicit false takes the tray away.
   */
  hasTray?: boolean;
};

/**
 * One buffer answers each `capture`, whatever the window shows.
 */
const ONE_PIXEL_PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/** The desktop in memory, for tests. `user` plays the person in front of it; `record` tells what they would see. */
export function createHeadlessShell(options: HeadlessOptions = {}) {
  const record: HeadlessRecord = {
    sent: [],
    windowActions: [],
    openedUrls: [],
    revealedPaths: [],
    trashedPaths: [],
    copied: [],
    printed: [],
    dialogs: [],
    exitCode: null,
    isRelaunched: false,
  };
  // Closed windows stay in this list, so `user` can still find what belongs to them.
  const managedWindows: ManagedWindow[] = [];
  // `user` holds this object, so a new menu replaces a property and never the object itself.
  const menus: { application: ShellMenuItem[]; popup: ShellMenuItem[]; tray: ShellMenuItem[] } = {
    application: [],
    popup: [],
    tray: [],
  };
  const trayListeners: (() => void)[] = [];
  /** Answers for the coming dialogs; without one the user cancels. */
  const dialogAnswers: (string | null)[] = [];
  // Roles do nothing here, because `user` handles the click on an item with the role `quit`
  // itself.
  const drawnMenus = createMenus({ runRole: () => {} });
  const session = createWebSession({ menus: drawnMenus, isApplicationWindow: true });
  const life = createAppLife({ endProcess, relaunch });

  function endProcess(code: number): void {
    // The first code stays, even when it is 0: after `endProcess(0)`, a later `endProcess(1)`
    // changes nothing.
    record.exitCode ??= code;
  }

  function relaunch(): void {
    record.isRelaunched = true;
  }

  // The window needs its surface to be created, and the surface needs the window for its notes.
  // `self` is therefore a function, to be called only once an action happens and the window
  // exists.
  function createSurface(self: () => ManagedWindow): WindowSurface {
    // Gives a function that records the action, so `note('show')` serves as a method as it is,
    // while `note('load')()` records at once.
    const note = (action: string) => () => {
      record.windowActions.push({ window: self().window, action });
    };
    return {
      load: async () => note('load')(),
      loadFile: async () => note('loadFile')(),
      loadNotice: async () => note('loadNotice')(),
      show: note('show'),
      hide: note('hide'),
      focus() {
        note('focus')();
        // Focus moves as on a real desktop: this window reports that it has it, and the others
        // that they do not.
        for (const managed of managedWindows) managed.report({ isFocused: managed === self() });
      },
      focusPage: note('focusPage'),
      minimize: note('minimize'),
      restore: note('restore'),
      maximize: note('maximize'),
      setBounds: note('setBounds'),
      openDeveloperTools: note('openDeveloperTools'),
      edit: (command) => note(`edit ${command}`)(),
      send(channel, payload) {
        record.sent.push({ window: self().window, channel, payload });
        // The message goes on to the window's channel as well, for a page that a real browser
        // shows under the address from `user.addressOf`.
        self().channel.send(channel, payload);
      },
      capture: async () => ONE_PIXEL_PNG,
      replaceMisspelling: (word) => note(`replaceMisspelling ${word}`)(),
      addWordToDictionary: (word) => note(`addWordToDictionary ${word}`)(),
      close: note('close'),
    };
  }

  function pick(kind: 'file' | 'folder' | 'save', pickOptions: ShellPickOptions): Promise<string | null> {
    record.dialogs.push({ kind, title: pickOptions.title, options: pickOptions });
    // Takes the answers in turn. After `answerDialogs('/a', null)`, the first dialog gives `/a`,
    // the second is cancelled, and a third finds nothing left and is cancelled too.
    return Promise.resolve(dialogAnswers.shift() ?? null);
  }

  // Lives only in memory and is new for each shell, so a sealed text belongs to the shell that
  // sealed it.
  const sealingKey = randomBytes(32);
  const credentials: CredentialStore = {
    unlock: () => Promise.resolve(),
    hasAnswered: () => true,
    isAvailable: () => true,
    seal: (text) => sealText(sealingKey, text),
    open: (sealed) => openSealed(sealingKey, sealed),
  };

  const shell: DesktopShell = {
    app: {
      isPackaged: options.isPackaged ?? false,
      name: 'Kestrelbay',
      version: options.version ?? '0.0.0',
      componentVersions: () => [{ name: 'Headless shell', version: '1' }],
      userDataDir: options.userDataDir ?? join(tmpdir(), `kestrelbay-headless-${process.pid}`),
      whenReady: () => Promise.resolve(),
      requestSingleInstanceLock: () => !options.isSecondInstance,
      on: life.on,
      off: life.off,
      quit: life.quit,
      relaunch,
      disableHardwareAcceleration() {},
      // Gives the function that would let the computer sleep again, so callers can end it as
      // usual.
      preventSleep: () => () => {},
    },
    webSession: session.hooks.webSession,
    frontDoor: session.frontDoor,
    connectPages: session.connectPages,
    windowTopics: session.windowTopics,
    calls: session.calls,
    createWindow(windowOptions) {
      const managed: ManagedWindow = createShellWindow({
        options: windowOptions,
        surface: createSurface(() => managed),
        onClosed: life.windowClosed,
      });
      // The window is listed before it is shown, so that whatever showing it sets off can already
      // find it.
      managedWindows.push(managed);
      life.windows.add(managed.window);
      if (windowOptions.show ?? true) managed.window.show();
      return managed.window;
    },
    // A copy, so a caller may close windows while going through it.
    windows: () => [...life.windows],
    setApplicationMenu(items) {
      menus.application = items;
      // The items are kept as they came for `user.clickMenu`, and are also drawn for the pages of
      // the windows.
      drawnMenus.setApplicationMenu(items, managedWindows);
    },
    popupMenu(_window, items) {
      menus.popup = items;
    },
    createTray() {
      if (options.hasTray === false) throw new Error('This desktop has no tray');
      return {
        isShown: () => true,
        setMenu(items) {
          menus.tray = items;
        },
        onDoubleClick: (listener) => trayListeners.push(listener),
        destroy() {
          menus.tray = [];
          // Emptied in place, because `user` holds the same array and would otherwise still call
          // the listeners of a tray that is gone.
          trayListeners.length = 0;
        },
      };
    },
    dialogs: {
      pickFile: (pickOptions) => pick('file', pickOptions),
      pickFolder: (pickOptions) => pick('folder', pickOptions),
      pickSaveTarget: (pickOptions) => pick('save', pickOptions),
      async showMessage(message) {
        // A message takes nothing from `dialogAnswers`, so answers stay in line for the pickers.
        record.dialogs.push({ kind: 'message', ...message, options: message });
      },
    },
    clipboard: {
      writeImage: async (png) => void record.copied.push(png),
      writeText: async (text) => void record.copied.push(text),
    },
    openExternal: async (url) => void record.openedUrls.push(url),
    revealPath: async (path) => void record.revealedPaths.push(path),
    // Opened folders are found among `openedUrls`, unlike revealed paths, which have their own
    // list.
    openFolder: async (path) => void record.openedUrls.push(path),
    async moveToTrash(path) {
      // Recorded before the removal, so the path is listed even when that fails and the promise
      // rejects.
      record.trashedPaths.push(path);
      await rm(path);
    },
    primaryWorkArea: () => options.workArea ?? null,
    credentials,
    async printToPdf(html, pdfOptions) {
      record.printed.push({ html, options: pdfOptions });
      // The same few bytes whatever the document holds; a test finds the HTML in `record.printed`.
      return Buffer.from('%PDF-1.7\n%%EOF\n');
    },
  };

  const user = createHeadlessUser({
    record,
    quit: life.quit,
    managedWindows,
    menus,
    trayListeners,
    dialogAnswers,
    session,
    launchAgain: life.launchedAgain,
    activate: () => life.emit('activate'),
  });

  // The result can be passed wherever a `DesktopShell` is wanted, with `user` and `record` added
  // for the test.
  return { ...shell, user, record };
}
