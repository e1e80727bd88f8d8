/*
 * Looks for a newer release at start and every few hours, and tells the user through a notice,
 * window events and a state that can be asked for. A check reads the feed, compares its version
 * with the running one and replaces the shared `state` before it sends the matching event. `init`
 * starts the timers and `shutdown` cancels them, while `checkNow` also works without either.
 * Failures end up in the answer, the state or the debug log.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type {
  AvailableUpdate,
  UpdateCheckResult,
  UpdateEventKind,
  UpdateState,
} from '#shared/application/desktop-bridge.js';
import { UPDATE_CHECK_FAILED, UPDATE_FEED_URL } from '#shared/application/update-feed.js';
import type { DesktopShell, ShellWindow } from '../../../shell/desktop-shell.js';
import type { NotificationStore } from '../../jobs/notifications/notification-store.js';
import { removeLegacyUpdaterId } from './legacy-updater-id.js';
import { METADATA_MAX_BYTES, parseMetadata, type Release } from './update-feed.js';
import { createUpdateNotices, type UpdateSettings } from './update-notices.js';
import { compareVersions } from './versions.js';

export const CHECK_INTERVAL_MS = 4 * 60 * 60 * 1000;
export const STARTUP_DELAY_MS = 30_000;

/** Like the feed's, a reserved name until there is a release: a guessed one could be a stranger's. */
export const DOWNLOAD_PAGE_URL = 'https://kestrelbay.example/downloads';

const METADATA_TIMEOUT_MS = 10_000;

export type AutoUpdater = ReturnType<typeof createAutoUpdater>;
type UpdateFetch = (
  url: string,
  options: { headers: Record<string, string>; timeoutMs: number; maxBytes: number; maxRedirects: number },
) => Promise<{ statusCode: number; body: Uint8Array }>;

type UpdaterOptions = {
  shell: Pick<DesktopShell, 'openExternal'> & {
    app: Pick<DesktopShell['app'], 'isPackaged' | 'version' | 'userDataDir'>;
  };
  debugLog: DebugLog;
  notificationStore: Pick<NotificationStore, 'addNotification' | 'getNotifications' | 'removeById'>;
  settingsManager: UpdateSettings;
  getMainWindow: () => ShellWindow | null;
  safeFetch: UpdateFetch;
  clock?: Clock;
};

/** Tells the user about newer releases. It never downloads or installs one, and none of its operations throws. */
export function createAutoUpdater(options: UpdaterOptions) {
  const { shell, debugLog, notificationStore, settingsManager, getMainWindow, safeFetch } = options;
  const { clock = systemClock } = options;
  const { app } = shell;
  const notices = createUpdateNotices({ notificationStore, settingsManager, version: app.version, debugLog });
  // Only timers still waiting: `schedule` takes each one out as it fires.
  const cancelTimers = new Set<() => void>();
  let isInitialised = false;
  // Replaced as a whole and never changed in place. Nothing here sets the two `downloaded` fields
  // again, as no release is downloaded.
  let state: UpdateState = {
    checking: false,
    available: null,
    downloaded: false,
    downloadedFile: null,
    error: null,
    lastCheckedAt: null,
  };

  // Works once; `shutdown` does not reset the flag, so a later call starts nothing.
  function init(): void {
    if (isInitialised) return;
    isInitialised = true;
    if (!app.isPackaged) return;
    // Not waited for, so a slow or failed removal holds up neither the notices nor the timers.
    removeLegacyUpdaterId(app.userDataDir).then(
      (isRemoved) => isRemoved && debugLog('[updater] removed legacy updater identifier'),
      () => debugLog('[updater] legacy updater identifier cleanup failed'),
    );
    void notices.announceUpgrade();
    schedule(STARTUP_DELAY_MS, () => void checkNow({ silent: true }));
    // Both delays count from `init`: checks come after 30 seconds, then at 4 hours, 8 hours and so
    // on. The next one is scheduled before this one runs, so a slow or failed check cannot break
    // the chain.
    schedule(CHECK_INTERVAL_MS, function checkAgain() {
      schedule(CHECK_INTERVAL_MS, checkAgain);
      void checkNow({ silent: true });
    });
  }

  function schedule(delayMs: number, task: () => void): void {
    // The task must run later and not within `clock.after` itself, because `cancel` has no value
    // until that call returns.
    const cancel = clock.after(delayMs, () => {
      cancelTimers.delete(cancel);
      task();
    });
    cancelTimers.add(cancel);
  }

  function shutdown(): void {
    for (const cancel of cancelTimers) cancel();
    cancelTimers.clear();
  }

  // `silent` only keeps a failure out of `state.error`; the event, the log line and the answer are
  // the same either way.
  async function checkNow({ silent = false } = {}): Promise<UpdateCheckResult> {
    if (!app.isPackaged) return { skipped: 'dev' };
    if (!isEnabled()) return { skipped: 'disabled' };
    // Taken before the feed is read, so a failed check counts as a check too.
    const lastCheckedAt = new Date(clock.now()).toISOString();
    state = { ...state, checking: true, error: null, lastCheckedAt };
    send('update:checking', {});
    await rememberCheck(lastCheckedAt);
    try {
      const release = await fetchRelease();
      const comparison = compareVersions(release.version, app.version);
      // Has to throw: `null > 0` is false, so the release would otherwise pass for one that is not
      // newer.
      if (comparison === null) throw new Error('The running version cannot be compared');
      // An equal or older release gives null, which also clears one that an earlier check had
      // found.
      const available: AvailableUpdate | null = comparison > 0 ? { ...release, releaseNotes: null } : null;
      state = { ...state, checking: false, available };
      if (available) notices.announceRelease(available, DOWNLOAD_PAGE_URL);
      if (available) send('update:available', available);
      else send('update:not-available', { version: app.version });
      return { ok: true, result: available };
    } catch {
      // `available` is left as it was, so a release found earlier survives a check that cannot
      // reach the feed.
      state = { ...state, checking: false, error: silent ? null : UPDATE_CHECK_FAILED };
      send('update:error', { message: UPDATE_CHECK_FAILED });
      debugLog('[updater] metadata check failed');
      return { ok: false, error: UPDATE_CHECK_FAILED };
    }
  }

  // Only an explicit false turns checks off. A missing setting counts as on, and so do settings
  // that cannot be read.
  function isEnabled(): boolean {
    try {
      return settingsManager.getSettings().autoUpdateEnabled !== false;
    } catch {
      return true;
    }
  }

  async function rememberCheck(autoUpdateLastCheckAt: string): Promise<void> {
    try {
      await settingsManager.saveSettings({ autoUpdateLastCheckAt });
    } catch {
      // Only the settings screen shows this time; the check itself matters more.
    }
  }

  async function fetchRelease(): Promise<Release> {
    const { statusCode, body } = await safeFetch(UPDATE_FEED_URL, {
      headers: { accept: 'text/yaml' },
      timeoutMs: METADATA_TIMEOUT_MS,
      maxBytes: METADATA_MAX_BYTES,
      maxRedirects: 0,
    });
    // Any other status, and any feed that `parseMetadata` turns down, ends as the same error,
    // which `checkNow` catches.
    const release = statusCode === 200 ? parseMetadata(body) : null;
    if (!release) throw new Error('The release feed is not usable');
    return release;
  }

  /** Opens the download page; the user runs the installer by hand. */
  async function quitAndInstall(): Promise<{ ok: true; url: string } | { ok: false; error: string }> {
    try {
      // Awaited inside the `try`, so that a rejected call becomes an `ok: false` answer.
      await shell.openExternal(DOWNLOAD_PAGE_URL);
      return { ok: true, url: DOWNLOAD_PAGE_URL };
    } catch {
      debugLog('[updater] download page could not be opened');
      return { ok: false, error: 'Could not open download page' };
    }
  }

  // Drops the event when there is no window. Errors stop here, as `checkNow` sends from within its
  // `try`: one thrown by a window would turn a good check into a failed one.
  function send(channel: UpdateEventKind, payload: object): void {
    try {
      const window = getMainWindow();
      if (window && !window.isDestroyed()) window.page.send(channel, payload);
    } catch {
      debugLog('[updater] renderer event failed');
    }
  }

  // `getState` hands out a copy, so a caller who sets a field on it does not change the updater's
  // own state.
  return { init, checkNow, quitAndInstall, getState: (): UpdateState => ({ ...state }), shutdown };
}
