import { mainWindowBridge } from '../bridge/bridge-members.js';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';
import { applyRendererSecurity, createSecureWebPreferences } from '../security/renderer-security.js';
import type { ShellCancelable, ShellWindow } from '../shell/desktop-shell.js';
import { getPageUrl } from './page-url.js';
import { attachSpellCheckMenu } from './spell-check-menu.js';

const DEFAULT_SIZE = { width: 1400, height: 900 };

/** Creates the main window, hidden. */
export function createWindow(main: MainProcess): void {
  const { shell, state, isDev, apiOrigin, log } = main;
  const pageUrl = getPageUrl(isDev);
  const { width, height } = (main.platform === 'darwin' && shell.primaryWorkArea()) || DEFAULT_SIZE;
  const window = shell.createWindow({
    title: 'Kestrelbay Knowledge Studio',
    width,
    height,
    show: false,
    // The page's own colour, so that nothing flashes before it paints.
    backgroundColor: '#111827',
    page: createSecureWebPreferences({ bridge: mainWindowBridge }),
  });
  state.mainWindow = window;

  applyRendererSecurity({
    webContents: window.page,
    trustedRendererUrl: pageUrl,
    openExternal: shell.openExternal,
    onExternalOpenError: (_error, url) => tellUnopened(main, window, url),
  });
  attachSpellCheckMenu(shell, window);
  for (const event of ['load-failed', 'crashed', 'console-message'] as const)
    window.page.on(event, log.debugLog);
  for (const event of ['unresponsive', 'responsive'] as const) window.on(event, log.debugLog);
  let hasPainted = false;
  window.on('ready-to-show', () => {
    // Later pages must not bring back a window that the user has closed to the tray.
    if (!hasPainted) showAfterFirstPaint(main, window);
    hasPainted = true;
  });
  window.on('focus', () => window.page.focus());
  window.on('close', (event) => applyCloseRules(main, window, event));
  window.on('closed', () => {
    if (state.mainWindow === window) state.mainWindow = null;
  });

  // Until our server listens, whoever answers at its address is a stranger. The server start loads it afterwards.
  if (apiOrigin.getOrigin()) window.page.load(pageUrl).catch(log.debugLog);
}

/** Fills the screen. On macOS a maximised window would cover menu bar and dock. */
export function maximizeMainWindow(main: MainProcess): void {
  const window = getMainWindow(main);
  const workArea = main.platform === 'darwin' ? main.shell.primaryWorkArea() : null;
  if (workArea) window?.setBounds(workArea);
  else window?.maximize();
}

/** Brings the application to the user, wherever it is. */
export function revealApplication(main: MainProcess): void {
  // Until a profile is chosen there is nothing in the main window.
  const window = findProfileSelector(main) ?? getMainWindow(main);
  if (!window) return;
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}

function findProfileSelector({ shell, state }: MainProcess): ShellWindow | undefined {
  return shell.windows().find((window) => window !== state.mainWindow);
}

/** Else a click would just do nothing. */
function tellUnopened({ shell }: MainProcess, window: ShellWindow, url: string): Promise<void> {
  return shell.dialogs.showMessage({
    window,
    type: 'error',
    title: 'This link could not be opened',
    message:
      'Your system has no program for it, or the program failed. Copy the address to open it yourself:',
    detail: url,
  });
}

function showAfterFirstPaint(main: MainProcess, window: ShellWindow): void {
  const { platform, isDev } = main;
  if (isDev) window.page.openDeveloperTools();
  if (window.isVisible()) return;
  // On macOS it would cover the profile selector, which reveals it when the user has chosen.
  if (platform === 'darwin' && findProfileSelector(main)) return;
  maximizeMainWindow(main);
  window.show();
}

function applyCloseRules({ state }: MainProcess, window: ShellWindow, event: ShellCancelable): void {
  // A close that comes right after the server's start is not the user's.
  if (state.serverJustStarted && !state.isQuitting) {
    event.preventDefault();
  } else if (state.minimizeToTrayEnabled && state.tray?.isShown() && !state.isQuitting) {
    event.preventDefault();
    window.hide();
  }
}
