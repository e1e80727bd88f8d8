import type { PageServer } from '../session/page-server.js';
import type { WindowAccess } from '../session/window-access.js';
import type { ManagedWindow } from './shell-window.js';
import type { WindowSurface } from './window-surface.js';

type TabSurfaceOptions = {
  access: WindowAccess;
  pageServer: PageServer;
  managed: () => ManagedWindow;
  /** Tells the user where the window's page can be opened. */
  announce: (address: string) => void;
};

/** A window without a browser of its own: the user opens its address in any browser. */
export function createTabSurface({
  access,
  pageServer,
  managed,
  announce,
}: TabSurfaceOptions): WindowSurface {
  let pageUrl: string | null = null;

  async function load(url: string): Promise<void> {
    pageUrl = url;
    const { window, channel, painted } = managed();
    if (channel.isConnected()) channel.send('shell:go', [access.issueAddress(managed(), url)]);
    else if (window.isVisible()) announce(access.issueAddress(managed(), url));
    else setImmediate(painted);
  }

  function show(): void {
    if (pageUrl && !managed().channel.isConnected()) announce(access.issueAddress(managed(), pageUrl));
  }

  const browsersOwnMatter = () => {};
  return {
    load,
    loadFile: async (path) => load(await pageServer.fileAddress(path)),
    loadNotice: async (notice) => load(await pageServer.noticeAddress(notice)),
    show,
    send: (channel, payload) => managed().channel.send(channel, payload),
    capture: () => Promise.reject(new Error('Pages in your own browser cannot be captured')),
    hide: browsersOwnMatter,
    focus: browsersOwnMatter,
    focusPage: browsersOwnMatter,
    minimize: browsersOwnMatter,
    restore: browsersOwnMatter,
    maximize: browsersOwnMatter,
    setBounds: browsersOwnMatter,
    openDeveloperTools: browsersOwnMatter,
    edit: browsersOwnMatter,
    replaceMisspelling: browsersOwnMatter,
    addWordToDictionary: browsersOwnMatter,
    close: browsersOwnMatter,
  };
}
