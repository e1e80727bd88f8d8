import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { applyRendererSecurity, createSecureWebPreferences } from '../security/renderer-security.js';
import { registerTrustedIpcHandle } from '../security/trusted-calls.js';
import type { Settings } from '../settings/settings.js';
import type { DesktopShell, ShellWindow } from '../shell/desktop-shell.js';
import { getBackupsDir } from '../utils/system/backups/backup-settings.js';
import { removeAbandonedImports } from '../utils/system/profiles/profile-from-backup.js';
import type { ProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { PROFILES_BRIDGE } from './profiles-bridge.js';
import { createSelectorRequests } from './selector-requests.js';

type ProfileSelectorOptions = {
  shell: Pick<DesktopShell, 'app' | 'calls' | 'createWindow' | 'dialogs' | 'openExternal'>;
  settings: Pick<Settings, 'getSettings' | 'changeSettings' | 'saveSettings'>;
  registry: ProfileRegistry;
  profilesRoot: string;
  /** The selector's page, a file that ships with the application. */
  pagePath: string;
  getMainWindow(): ShellWindow | null;
  /** Fills the screen with the main window, as its own rules say. */
  maximizeMainWindow(): void;
  debugLog(...values: unknown[]): void;
};

type PendingChoice = { resolve(profileId: string | null): void; reject(error: unknown): void };

/** Decides which profile this run of the application works on, and asks the user when that is not known. */
export function createProfileSelector(options: ProfileSelectorOptions) {
  const { shell, settings, registry, profilesRoot, pagePath, getMainWindow, maximizeMainWindow, debugLog } =
    options;
  const pageUrl = pathToFileURL(pagePath).href;
  let selectorWindow: ShellWindow | null = null;
  let pendingChoice: PendingChoice | null = null;

  /** Call once, before `ensureActiveProfile`; the page's requests are refused while the selector is closed. */
  function registerRequests(): void {
    const requests = createSelectorRequests({
      settings,
      registry,
      profilesRoot,
      pickBackup: () =>
        shell.dialogs.pickFile({
          window: selectorWindow ?? undefined,
          title: 'Choose a Kestrelbay backup',
          folder: findBackupsFolder(),
          filters: [{ name: 'Kestrelbay backup', extensions: ['zip'] }],
        }),
      completeChoice,
      debugLog,
    });
    for (const [channel, answer] of Object.entries(requests)) {
      registerTrustedIpcHandle({
        calls: shell.calls,
        channel,
        getTrustedWindow: () => selectorWindow,
        getTrustedUrl: () => pageUrl,
        handler: (_event, argument) => answer(argument),
      });
    }
  }

  /** Of this computer's own backups. A new one has none, and a drive may be away. */
  function findBackupsFolder(): string | undefined {
    const folder = getBackupsDir(settings, dirname(profilesRoot));
    return existsSync(folder) ? folder : undefined;
  }

  /** Waits for as long as the user takes; rejects when the chosen profile cannot be used. */
  async function ensureActiveProfile(): Promise<string> {
    // In the background: an interrupted import can have left gigabytes, and nobody waits for their removal.
    removeAbandonedImports(profilesRoot).catch(debugLog);

    const { forceProfileSelector, activeProfileId, lastProfileId } = settings.getSettings();
    const remembered = forceProfileSelector === true ? undefined : activeProfileId || lastProfileId;
    const isUsable = remembered !== undefined && registry.resolveSelection(remembered).ok;
    const profileId = isUsable ? remembered : await openProfileSelectorWindow();
    if (profileId === null) {
      // Without a profile there is no server, and the main window would stay empty. Nothing goes on from here.
      shell.app.quit();
      return new Promise(() => {});
    }

    const folder = registry.resolveSelection(profileId);
    if (!folder.ok) throw new Error(folder.error.message);
    try {
      await registry.markOpened(profileId);
    } catch (error) {
      // Only the time on the profile's card depends on it.
      debugLog(error);
    }
    return profileId;
  }

  /** Null when the user closes the window without a choice. */
  function openProfileSelectorWindow(): Promise<string | null> {
    const mainWindow = getMainWindow();
    // On macOS the selector would otherwise open behind it.
    if (process.platform === 'darwin' && mainWindow?.isVisible() && !mainWindow.isMinimized()) {
      mainWindow.minimize();
    }
    const choice = new Promise<string | null>((resolve, reject) => {
      pendingChoice = { resolve, reject };
    });
    const opened = shell.createWindow({
      title: 'Select Profile',
      width: 540,
      height: 660,
      resizable: false,
      menuBar: false,
      backgroundColor: '#111827',
      page: createSecureWebPreferences({ bridge: PROFILES_BRIDGE }),
    });
    selectorWindow = opened;
    applyRendererSecurity({
      webContents: opened.page,
      trustedRendererUrl: pageUrl,
      openExternal: shell.openExternal,
      onExternalOpenError: debugLog,
    });
    opened.on('ready-to-show', () => opened.focus());
    opened.on('closed', () => {
      selectorWindow = null;
      const unanswered = takePendingChoice();
      if (unanswered) unanswered.resolve(null);
      else revealMainWindow();
    });
    opened.page.loadFile(pagePath).catch((error) => {
      const failed = takePendingChoice();
      if (!failed) return;
      failed.reject(error);
      opened.close();
    });
    return choice;
  }

  /** Closing the window also brings back the main one. */
  function completeChoice(profileId: string): void {
    const chosen = takePendingChoice();
    selectorWindow?.close();
    chosen?.resolve(profileId);
  }

  function takePendingChoice(): PendingChoice | null {
    const taken = pendingChoice;
    pendingChoice = null;
    return taken;
  }

  function revealMainWindow(): void {
    const mainWindow = getMainWindow();
    if (!mainWindow || mainWindow.isDestroyed()) return;
    if (mainWindow.isMinimized()) mainWindow.restore();
    if (!mainWindow.isVisible()) {
      maximizeMainWindow();
      mainWindow.show();
    }
    mainWindow.focus();
  }

  return { registerRequests, ensureActiveProfile };
}
