import { join } from 'node:path';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { createAppLife } from './app-life.js';
import type { ShellWindow, ShellWindowOptions } from './desktop-shell.js';
import { arrangeMeeting, meetLeftTab } from './session/left-tab.js';
import type { PageChannel } from './session/page-channel.js';
import type { WebSession } from './session/web-session.js';
import { createBrowserSurface } from './window/browser-surface.js';
import { createShellWindow, type ManagedWindow } from './window/shell-window.js';
import { createTabSurface } from './window/tab-surface.js';

type DesktopWindowsOptions = {
  /** Null where windows open in the user's own browser. */
  browserPath: string | null;
  userDataDir: string;
  browserFlags: string[];
  session: WebSession;
  life: ReturnType<typeof createAppLife>;
};

/** The windows that a person sees. */
export function createDesktopWindows(options: DesktopWindowsOptions) {
  const { userDataDir, browserFlags, session, life } = options;
  const { access, pageServer } = session;
  /** Null, too, once it has failed to open a window. */
  let { browserPath } = options;
  const managedWindows = new Map<ShellWindow, ManagedWindow>();
  /** A tab of the user's browser whose window has closed; the next window takes it over. */
  let leftTab: { channel: PageChannel; address: string } | null = null;
  /** The address that was told last. Each opens once. */
  let waitingAt: string | null = null;

  function createWindow(windowOptions: ShellWindowOptions): ShellWindow {
    const common = { access, pageServer, managed: () => managed };
    const tab = createTabSurface({ ...common, announce });
    const surface = browserPath
      ? createBrowserSurface({
          ...common,
          tab,
          browserPath,
          // What the page keeps in its browser must be there again next time, so each kind of window has its folder.
          profileDir: join(userDataDir, 'windows', windowOptions.page.bridge?.name ?? 'plain'),
          browserFlags,
          options: windowOptions,
          finishBeforeEnd: life.finishBeforeEnd,
          canStart: () => browserPath !== null,
          onNoBrowser(error) {
            browserPath = null;
            console.error('The browser did not open a window:', errorMessage(error));
          },
        })
      : tab;
    const managed: ManagedWindow = createShellWindow({ options: windowOptions, surface, onClosed });
    managed.isTab = surface === tab;
    managedWindows.set(managed.window, managed);
    life.windows.add(managed.window);
    if (windowOptions.show ?? true) managed.window.show();
    return managed.window;
  }

  function onClosed(window: ShellWindow): void {
    const managed = managedWindows.get(window)!;
    const { channel } = managed;
    const address = access.addressOf(managed);
    if (managed.isTab && address && channel.isConnected()) leftTab = { channel, address };
    access.revoke(managed);
    managedWindows.delete(window);
    life.windowClosed(window);
  }

  function announce(address: string): void {
    if (leftTab?.channel.isConnected()) leftTab.channel.send('shell:go', [address]);
    else {
      meetLeftTab(userDataDir, address);
      waitingAt = address;
      console.error(`Kestrelbay waits for you at ${address}`);
    }
    leftTab = null;
  }

  /** The window that the user looks at, as far as is known. */
  function findFrontWindow(): ManagedWindow | undefined {
    const open = [...managedWindows.values()].filter(({ channel }) => channel.isConnected());
    return open.find(({ window }) => window.isFocused()) ?? open.find(({ window }) => window.isVisible());
  }

  /** For who looks for the application in another terminal than the one in which it runs. */
  function describePlace(): string {
    const isOpen = [...managedWindows.values()].some(({ channel }) => channel.isConnected());
    if (browserPath) return isOpen ? 'Its window comes to the front.' : 'Its window is about to open.';
    return isOpen || !waitingAt ? 'It is open in a tab of your browser.' : `It waits for you at ${waitingAt}`;
  }

  return {
    createWindow,
    describePlace,
    all: () => [...managedWindows.values()],
    get: (window: ShellWindow) => managedWindows.get(window),
    /** The page that can do or ask something for the user; without a window, that of the one in front. */
    channelOf(window?: ShellWindow): PageChannel | null {
      const wanted = window && managedWindows.get(window);
      return (wanted?.channel.isConnected() ? wanted : findFrontWindow())?.channel ?? null;
    },
    /** The process that draws a window, for dialogs that belong to it. */
    browserPidOf: (window?: ShellWindow) =>
      (window ? managedWindows.get(window) : findFrontWindow())?.browserPid,
    finishWork: () => Promise.all([...managedWindows.values()].map(({ channel }) => channel.finishWork())),
    /** A tab of the user's browser outlives the application, and would look as if it still worked. */
    sayGoodbye({ startsAnew = false } = {}): void {
      if (!leftTab) return;
      const { channel, address } = leftTab;
      if (startsAnew) {
        channel.send('shell:come-back', [arrangeMeeting(userDataDir, address)]);
        return;
      }
      const message = 'When it runs again, its terminal shows the address under which it opens.';
      void channel.ask({ kind: 'message', title: 'Kestrelbay has closed', message, isError: false });
    },
    /** Somebody opened an address that has been used; in a terminal, the next one stands below it. */
    announceAgain(): void {
      for (const { window, channel } of managedWindows.values()) {
        if (window.isVisible() && !channel.isConnected()) window.show();
      }
    },
  };
}
