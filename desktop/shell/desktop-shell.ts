import type { Server } from 'node:http';
import type { RequestHandler } from 'express';
import type { WindowTopics } from '../utils/system/window-topics/window-topics.js';

/**
 * Everything the application asks of the desktop it runs on. Nothing else in `desktop/` touches the platform, so
 * the same code runs in real windows, in any browser, and in plain tests over the headless shell.
 */
export type DesktopShell = {
  app: ShellApp;
  webSession: ShellWebSession;
  /** Goes before everything else in a server whose pages are shown in windows: it tells the windows' requests. */
  frontDoor: RequestHandler;
  /** Lets those pages hold their connection to such a server, through which they hear what happens. */
  connectPages(server: Server): void;
  /** What all windows may follow. For a word to a single one, its page has `send`. */
  windowTopics: WindowTopics;
  calls: ShellCallRegistry;
  createWindow(options: ShellWindowOptions): ShellWindow;
  /** All windows that are not destroyed. */
  windows(): ShellWindow[];
  setApplicationMenu(menus: ShellMenuItem[]): void;
  popupMenu(window: ShellWindow, items: ShellMenuItem[]): void;
  /** Throws where the desktop has no tray. */
  createTray(options: { icon: string; tooltip: string }): ShellTray;
  dialogs: ShellDialogs;
  clipboard: { writeImage(png: Uint8Array): Promise<void>; writeText(text: string): Promise<void> };
  /** Hands an address to the system's browser or mail program; rejects when that fails, also when it fails late. */
  openExternal(url: string): Promise<void>;
  /** Shows a file in the system's file manager. */
  revealPath(path: string): Promise<void>;
  /** Opens a folder in the system's file manager. */
  openFolder(path: string): Promise<void>;
  /** Puts a file where the user can get it back; rejects where there is no such place. */
  moveToTrash(path: string): Promise<void>;
  /** Null where it cannot be read. */
  primaryWorkArea(): ShellBounds | null;
  credentials: CredentialStore;
  /** Rejects where no browser is installed. */
  printToPdf(html: string, options?: ShellPdfOptions): Promise<Uint8Array>;
};

type ShellApp = {
  /** False in development builds. */
  isPackaged: boolean;
  name: string;
  version: string;
  /** Name and version of the shell, its browser engine and its script runtime, for the About box. */
  componentVersions(): { name: string; version: string }[];
  /** The operating system's folder for this application's own data; settings live there, outside every profile. */
  userDataDir: string;
  whenReady(): Promise<void>;
  /** False when another instance holds the lock; that instance then gets a `second-instance` event. */
  requestSingleInstanceLock(): boolean;
  /**
   * `before-quit` listeners run in the order they were added. None waits for another, but a promise that one
   * returns holds back the end of the process for a few seconds, so that its last writes reach the disk.
   */
  on(event: ShellAppEvent, listener: () => unknown): void;
  off(event: ShellAppEvent, listener: () => unknown): void;
  quit(): void;
  /** Starts the application anew once this process has ended. */
  relaunch(): void;
  /** Counts for windows that open afterwards. */
  disableHardwareAcceleration(): void;
  /** Keeps the machine awake until the returned function is called. */
  preventSleep(): () => void;
};

type ShellAppEvent = 'before-quit' | 'window-all-closed' | 'second-instance' | 'activate';

export type ShellWindowOptions = {
  title: string;
  width: number;
  height: number;
  show?: boolean;
  resizable?: boolean;
  menuBar?: boolean;
  backgroundColor?: string;
  page: ShellPageOptions;
};

export type ShellPageOptions = {
  bridge?: ShellBridge;
  sandbox?: boolean;
  nodeIntegration?: boolean;
  contextIsolation?: boolean;
  webSecurity?: boolean;
};

/**
 * An object on the page's global scope, through which the page reaches the main process. The page's HTML must name
 * `<script src="/shell/bridge.js"></script>` before its own scripts, and its content policy allow `'self'` for
 * scripts and connections.
 */
export type ShellBridge = {
  name: string;
  members: Record<string, ShellBridgeMember>;
};

/**
 * - `request`: a function that passes its arguments to the handler of that channel and promises its result.
 * - `events`: a function that subscribes a callback to one or several channels and returns a function that ends the
 *   subscription. The callback gets the payload; with several channels, the channel's name comes first.
 * - `removeListeners`: a function that takes a channel's name and ends its subscriptions if it is this channel.
 * - `value`: plain data.
 *
 * A page in the user's own browser goes without those that `needsWindow`.
 */
export type ShellBridgeMember =
  | { request: string; needsWindow?: true }
  | { events: string | string[] }
  | { removeListeners: string }
  | { value: unknown };

export type ShellWindow = {
  page: ShellPage;
  isDestroyed(): boolean;
  isVisible(): boolean;
  isMinimized(): boolean;
  isFocused(): boolean;
  show(): void;
  hide(): void;
  focus(): void;
  restore(): void;
  minimize(): void;
  maximize(): void;
  setBounds(bounds: ShellBounds): void;
  /** Asks the window to close; `close` listeners may prevent it. */
  close(): void;
  destroy(): void;
  on(event: 'close', listener: (event: ShellCancelable) => void): void;
  on(event: 'closed' | 'focus' | 'ready-to-show' | 'unresponsive' | 'responsive', listener: () => void): void;
};

export type ShellPage = {
  id: number;
  /** Null while nothing is loaded. */
  mainFrame: ShellFrame | null;
  isDestroyed(): boolean;
  load(url: string): Promise<void>;
  /** Loads a page that ships with the application; its frame's address is the file's URL. */
  loadFile(path: string): Promise<void>;
  /** Shows a plain page of the shell's own, for when the server cannot serve one. */
  loadNotice(notice: { title: string; message: string }): Promise<void>;
  focus(): void;
  openDeveloperTools(): void;
  /** Does to what has the keyboard what the command's keys do. */
  edit(command: ShellEditingRole): void;
  /** Sends an event to the page's bridge. */
  send(channel: string, ...payload: unknown[]): void;
  /** The visible page as PNG. */
  capture(): Promise<Uint8Array>;
  on(event: 'will-navigate', listener: (event: ShellCancelable, url: string) => void): void;
  /** Only where the shell can tell the misspelled word; the application windows of a browser correct by themselves. */
  on(event: 'context-menu', listener: (details: ShellContextMenuDetails) => void): void;
  on(event: 'load-failed' | 'crashed' | 'console-message', listener: () => void): void;
  setWindowOpenHandler(handler: (details: { url: string }) => { action: 'deny' }): void;
  replaceMisspelling(word: string): void;
  addWordToDictionary(word: string): void;
};

/** Frames are compared by identity: a navigated page has a new one. */
export type ShellFrame = { url: string; detached: boolean };

export type ShellCancelable = { preventDefault(): void };

export type ShellContextMenuDetails = {
  isEditable: boolean;
  misspelledWord: string;
  dictionarySuggestions: string[];
};

export type ShellBounds = { x: number; y: number; width: number; height: number };

/** Requests of the windows' pages, before they reach the server's own pipeline. Listeners answer at once. */
export type ShellWebSession = {
  onBeforeSendHeaders(filter: ShellRequestFilter, listener: BeforeSendHeadersListener): void;
  onHeadersReceived(filter: ShellRequestFilter, listener: HeadersReceivedListener): void;
};

/** A missing port means any port. */
export type ShellRequestFilter = { hosts: string[]; port?: number };

export type ShellRequestDetails = {
  url: string;
  method: string;
  resourceType: 'mainFrame' | 'subFrame' | 'other';
  page: ShellPage | null;
  pageId: number | null;
  frame: ShellFrame | null;
};

export type BeforeSendHeadersListener = (
  details: ShellRequestDetails & { requestHeaders: Record<string, string> },
  callback: (answer: { requestHeaders?: Record<string, string> }) => void,
) => void;

export type HeadersReceivedListener = (
  details: ShellRequestDetails & { responseHeaders: Record<string, string[]> },
  callback: (answer: { responseHeaders?: Record<string, string[]> }) => void,
) => void;

/** Calls that a page makes through its bridge. */
export type ShellCallRegistry = {
  handle(channel: string, handler: (event: ShellCallEvent, ...args: unknown[]) => unknown): void;
};

export type ShellCallEvent = { sender: ShellPage; senderFrame: ShellFrame | null };

export type ShellMenuItem = {
  label?: string;
  type?: 'separator' | 'submenu';
  /** A standard action, with its usual label and shortcut. */
  role?: ShellMenuRole;
  /** Such as `CmdOrCtrl+N`. */
  accelerator?: string;
  enabled?: boolean;
  click?: () => void;
  submenu?: ShellMenuItem[];
};

export type ShellEditingRole = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll';

export type ShellMenuRole =
  | ShellEditingRole
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'showAll'
  | 'quit'
  | 'reload'
  | 'forceReload'
  | 'toggleDeveloperTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'toggleFullScreen';

export type ShellTray = {
  /** False while the desktop has no area for it. */
  isShown(): boolean;
  setMenu(items: ShellMenuItem[]): void;
  onDoubleClick(listener: () => void): void;
  destroy(): void;
};

export type ShellDialogs = {
  /** Null when the user cancels. */
  pickFile(options: ShellPickOptions): Promise<string | null>;
  pickFolder(options: ShellPickOptions): Promise<string | null>;
  pickSaveTarget(options: ShellPickOptions & { defaultName: string }): Promise<string | null>;
  showMessage(options: {
    window?: ShellWindow;
    type: 'info' | 'error';
    title: string;
    message: string;
    detail?: string;
  }): Promise<void>;
};

export type ShellPickOptions = {
  window?: ShellWindow;
  title?: string;
  /** Where the choice of a file begins; it must be there. Without one, the system decides. */
  folder?: string;
  filters?: { name: string; extensions: string[] }[];
};

/** Seals secrets for this user account on this machine. */
export type CredentialStore = {
  /**
   * Resolves when the store is open or refuses, for which the user may have to type a password: that can take minutes. Only
   * who has nothing yet that was sealed may have a key made.
   */
  unlock(options: { mayCreateKey: boolean }): Promise<void>;
  /** False until it is known whether the store opens. */
  hasAnswered(): boolean;
  /** Whether it is open. Where it is not, this asks again from time to time, and lets nobody wait for it. */
  isAvailable(options: { mayCreateKey: boolean }): boolean;
  seal(text: string): Buffer;
  /** Throws when the value was sealed elsewhere or is damaged. */
  open(sealed: Buffer): string;
};

export type ShellPdfOptions = {
  pageSize?: 'A4' | 'Letter';
  landscape?: boolean;
  printBackground?: boolean;
  marginsInches?: { top: number; bottom: number; left: number; right: number };
};
