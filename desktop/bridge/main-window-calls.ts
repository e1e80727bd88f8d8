import { textOf } from '#shared/values/unknown-values.js';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';
import { registerTrustedIpcHandle } from '../security/trusted-calls.js';
import type { AutoUpdater } from '../utils/system/updates/auto-updater.js';
import { switchProfile } from '../window/application-menu.js';
import { getTrustedPageUrl } from '../window/page-url.js';
import { captureRendererScreenshot } from './capture-view.js';
import { copyImageToClipboard, revealPath, saveImageAs } from './file-actions.js';
import { forceWindowFocus } from './window-focus.js';

/** Answers the interface's calls through the desktop bridge, and nobody else's. */
export function registerMainWindowCalls(main: MainProcess, getUpdater: () => Promise<AutoUpdater>): void {
  const { shell, settings } = main;
  const handlers: Record<string, (...args: unknown[]) => unknown> = {
    'settings:isConfigured': () => settings.isConfigured(),
    'app:getVersion': () => shell.app.version,
    'app:open-profiles': (backupPath) => switchProfile(main, textOf(backupPath) || undefined),
    'update:status': async () => (await getUpdater()).getState(),
    'update:check': async () => (await getUpdater()).checkNow(),
    'update:install': async () => (await getUpdater()).quitAndInstall(),
    'window:forceWindowFocus': () => forceWindowFocus(main),
    'window:captureRendererScreenshot': () => captureRendererScreenshot(main),
    'select-directory': (title) => selectDirectory(main, title),
    'image:copy-to-clipboard': (image) => copyImageToClipboard(main, image),
    'image:save-as': (image) => saveImageAs(main, image),
    'image:reveal': (path) => revealPath(main, path),
  };
  for (const [channel, handler] of Object.entries(handlers)) {
    registerTrustedIpcHandle({
      calls: shell.calls,
      channel,
      getTrustedWindow: () => main.state.mainWindow,
      getTrustedUrl: () => getTrustedPageUrl(main),
      handler: (_event, ...args) => handler(...args),
    });
  }
}

function selectDirectory(main: MainProcess, title: unknown): Promise<string | null> {
  return main.shell.dialogs.pickFolder({
    window: getMainWindow(main) ?? undefined,
    title: typeof title === 'string' && title ? title : 'Select Directory',
  });
}
