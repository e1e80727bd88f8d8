import { fileURLToPath } from 'node:url';
import type {
  ShellCallEvent,
  ShellContextMenuDetails,
  ShellMenuItem,
  ShellRequestDetails,
  ShellWindow,
} from './desktop-shell.js';
import type { HeadlessRecord } from './headless-shell.js';
import type { WebSession } from './session/web-session.js';
import type { ManagedWindow } from './window/shell-window.js';

type HeadlessParts = {
  record: Pick<HeadlessRecord, 'sent'>;
  quit: () => void;
  managedWindows: ManagedWindow[];
  menus: { application: ShellMenuItem[]; popup: ShellMenuItem[]; tray: ShellMenuItem[] };
  trayListeners: (() => void)[];
  dialogAnswers: (string | null)[];
  session: WebSession;
  launchAgain: () => void;
  activate: () => void;
};

/** The person in front of the headless desktop, and the pages that they use. */
export function createHeadlessUser({
  record,
  quit,
  managedWindows,
  menus,
  trayListeners,
  dialogAnswers,
  session,
  launchAgain,
  activate,
}: HeadlessParts) {
  function managedOf(window: ShellWindow): ManagedWindow {
    return managedWindows.find((managed) => managed.window === window)!;
  }

  function detailsOf(window: ShellWindow | null, url: string): ShellRequestDetails {
    const page = window?.page ?? null;
    return {
      url,
      method: 'GET',
      resourceType: 'other',
      page,
      pageId: page?.id ?? null,
      frame: page?.mainFrame ?? null,
    };
  }

  return {
    /** The user starts the application a second time. */
    launchAgain,
    /** The user clicks the application in the dock. */
    activate,

    /**
     * The single-use address under which a real browser shows the window's page, for browser tests. The page's server
     * must have the shell's `frontDoor` in front.
     */
    async addressOf(window: ShellWindow): Promise<string> {
      const url = window.page.mainFrame?.url;
      if (!url) throw new Error('The window has no page yet');
      const isFile = url.startsWith('file:');
      const served = isFile ? await session.pageServer.fileAddress(fileURLToPath(url)) : url;
      return session.access.issueAddress(managedOf(window), served);
    },

    /** The page in a window calls the main process through its bridge. */
    call(window: ShellWindow, channel: string, ...args: unknown[]): Promise<unknown> {
      return session.dispatch(channel, { sender: window.page, senderFrame: window.page.mainFrame }, args);
    },
    /** The same from any sender, such as a frame inside the page. */
    callFrom(event: ShellCallEvent, channel: string, ...args: unknown[]): Promise<unknown> {
      return session.dispatch(channel, event, args);
    },

    /** The coming dialogs get these answers in turn; null cancels. */
    answerDialogs: (...answers: (string | null)[]) => void dialogAnswers.push(...answers),

    /** Clicks an item by its labels or roles, such as `clickMenu('File', 'Quit')`. */
    clickMenu: (...path: string[]) => click(quit, menus.application, path),
    clickPopup: (...path: string[]) => click(quit, menus.popup, path),
    clickTray: (...path: string[]) => click(quit, menus.tray, path),
    doubleClickTray: () => {
      for (const listener of trayListeners) listener();
    },
    menus,

    /** The close button. */
    closeWindow: (window: ShellWindow) => window.close(),
    /** The page has painted for the first time. */
    pagePainted: (window: ShellWindow) => managedOf(window).painted(),
    rightClick: (window: ShellWindow, details: ShellContextMenuDetails) =>
      managedOf(window).managedPage.emit('context-menu', details),
    /** The page goes to another address; false when the application forbids it. */
    navigate(window: ShellWindow, url: string): boolean {
      const { managedPage } = managedOf(window);
      const isAllowed = managedPage.mayNavigate(url);
      if (isAllowed) managedPage.documentOpened(url);
      return isAllowed;
    },
    /** The page asks for a new window. */
    requestWindow: (window: ShellWindow, url: string) => managedOf(window).managedPage.windowRequested(url),

    /** The headers with which a page's request reaches the server. */
    request(
      window: ShellWindow | null,
      url: string,
      details: Partial<ShellRequestDetails> & { headers?: Record<string, string> } = {},
    ): Record<string, string> {
      const { headers = {}, ...rest } = details;
      return session.hooks.changeRequest({ ...detailsOf(window, url), ...rest }, headers);
    },
    /** The headers with which the server's answer reaches the page. */
    receive(
      window: ShellWindow | null,
      url: string,
      details: Partial<ShellRequestDetails> & { headers?: Record<string, string[]> } = {},
    ): Record<string, string[]> {
      const { headers = {}, ...rest } = details;
      return session.hooks.changeResponse({ ...detailsOf(window, url), ...rest }, headers);
    },
    /** The payloads that a window's page was sent on a channel, oldest first. */
    received(window: ShellWindow, channel: string): unknown[][] {
      return record.sent
        .filter((entry) => entry.window === window && entry.channel === channel)
        .map((entry) => entry.payload);
    },
  };
}

function click(quit: () => void, items: ShellMenuItem[], path: string[]): void {
  const [name, ...rest] = path;
  const item = items.find((candidate) => candidate.label === name || candidate.role === name);
  if (!item) throw new Error(`The menu has no item ${name}`);
  if (rest.length > 0) click(quit, item.submenu ?? [], rest);
  else if (item.role === 'quit') quit();
  else if (item.enabled !== false) item.click?.();
}
