import { AUTH_HEADER, getApiToken } from '../security/api-auth.js';
import { createApiAuthHeaderListener } from '../security/api-auth-header.js';
import {
  createContentSecurityPolicy,
  createRendererCspHeaderListener,
} from '../security/content-security-policy.js';
import { choosePort } from '../server/listen.js';
import type { AutoUpdater } from '../utils/system/updates/auto-updater.js';
import { createMenu } from '../window/application-menu.js';
import { createWindow, maximizeMainWindow, revealApplication } from '../window/main-window.js';
import { getPageUrl } from '../window/page-url.js';
import { createTray } from '../window/tray.js';
import { DEFAULT_PORT } from './find-available-port.js';
import { getMainWindow, type MainProcess } from './main-process.js';

type ReadyOptions = { startServer: () => Promise<void>; getUpdater: () => Promise<AutoUpdater> };

/** Brings the application up once the desktop is ready. `startServer` reports its own failures. */
export async function runReadySequence(main: MainProcess, options: ReadyOptions): Promise<void> {
  const { shell, log } = main;
  await keepPort(main);
  registerPageHooks(main);

  createWindow(main);
  createMenu(main);
  try {
    main.state.tray = createTray(main);
  } catch {
    log.debugLog('[tray] this desktop has none');
  }
  await options.startServer();
  showMainWindow(main);
  try {
    (await options.getUpdater()).init();
  } catch {
    log.debugLog('[updater] init failed');
  }
  shell.app.on('activate', () => revealApplication(main));
}

async function keepPort(main: MainProcess): Promise<void> {
  // The development server passes the API's calls on to this port, whoever answers there.
  if (main.isDev) process.env.PORT ||= String(DEFAULT_PORT);
  else delete process.env.PORT;
  try {
    // The user may take long to choose a profile, and only then does the server listen.
    await choosePort(main);
    main.log.debugLogAlways('[start] port chosen');
  } catch {
    // The server start tries again and reports the failure to the user.
    main.log.debugLogAlways('[start] no port is free');
  }
}

/** Needs the port, and must be done before the first page loads. */
function registerPageHooks({ shell, state, apiOrigin, isDev, log }: MainProcess): void {
  shell.webSession.onBeforeSendHeaders(
    { hosts: ['127.0.0.1', 'localhost'] },
    createApiAuthHeaderListener({
      getTrustedWindow: () => state.mainWindow,
      getApiOrigin: apiOrigin.getOrigin,
      getApiToken,
      authHeader: AUTH_HEADER,
    }),
  );
  log.debugLogAlways('[start] API-auth header injection registered');
  const trustedRendererUrl = getPageUrl(isDev);
  const { hostname, port } = new URL(trustedRendererUrl);
  shell.webSession.onHeadersReceived(
    { hosts: [hostname], port: Number(port) },
    createRendererCspHeaderListener({ trustedRendererUrl, policy: createContentSecurityPolicy({ isDev }) }),
  );
  log.debugLogAlways('[start] renderer policy registered');
}

/** Also after a failed server start: the window then tells what went wrong. */
function showMainWindow(main: MainProcess): void {
  const window = getMainWindow(main);
  if (!window || window.isVisible()) return;
  maximizeMainWindow(main);
  window.show();
}
