import { pathToFileURL } from 'node:url';
import type {
  ShellCancelable,
  ShellContextMenuDetails,
  ShellEditingRole,
  ShellFrame,
  ShellPage,
} from '../desktop-shell.js';
import { createEvents } from '../events.js';
import type { WindowSurface } from './window-surface.js';

type PageEvents = {
  'will-navigate': [event: ShellCancelable, url: string];
  'context-menu': [details: ShellContextMenuDetails];
  'load-failed': [];
  crashed: [];
  'console-message': [];
};

let lastId = 0;

/** The page of a window: who it is to the main process. What draws it is the surface. */
export function createShellPage({ surface }: { surface: WindowSurface }) {
  const { on, emit, ask } = createEvents<PageEvents>();
  let mainFrame: ShellFrame | null = null;
  let isDestroyed = false;
  let handleWindowOpen: (details: { url: string }) => unknown = () => undefined;

  /** A new document took the place of the old one, whose frame nobody may speak for any more. */
  function documentOpened(url: string): void {
    if (mainFrame) mainFrame.detached = true;
    mainFrame = { url, detached: false };
  }

  const page = {
    id: ++lastId,
    get mainFrame() {
      return mainFrame;
    },
    isDestroyed: () => isDestroyed,
    load(url: string) {
      documentOpened(url);
      return surface.load(url);
    },
    loadFile(path: string) {
      documentOpened(pathToFileURL(path).href);
      return surface.loadFile(path);
    },
    loadNotice(notice: { title: string; message: string }) {
      documentOpened('about:notice');
      return surface.loadNotice(notice);
    },
    focus: () => surface.focusPage(),
    openDeveloperTools: () => surface.openDeveloperTools(),
    edit: (command: ShellEditingRole) => surface.edit(command),
    send: (channel: string, ...payload: unknown[]) => surface.send(channel, payload),
    capture: () => surface.capture(),
    on,
    setWindowOpenHandler(handler: (details: { url: string }) => { action: 'deny' }) {
      handleWindowOpen = handler;
    },
    replaceMisspelling: (word: string) => surface.replaceMisspelling(word),
    addWordToDictionary: (word: string) => surface.addWordToDictionary(word),
  } satisfies ShellPage;

  return {
    page: page as ShellPage,
    emit,
    documentOpened,
    /** The page wants to go elsewhere; false when the application forbids it. */
    mayNavigate: (url: string) => ask('will-navigate', (event) => [event, url]),
    /** The page asked for a new window, which it never gets; the application may open the address elsewhere. */
    windowRequested(url: string): void {
      handleWindowOpen({ url });
    },
    destroy(): void {
      if (mainFrame) mainFrame.detached = true;
      mainFrame = null;
      isDestroyed = true;
    },
  };
}
