import type { DebugLog } from '#base/debug-log.js';
import type { AvailableUpdate } from '#shared/application/desktop-bridge.js';
import type { NotificationStore } from '../../jobs/notifications/notification-store.js';

export type UpdateSettings = {
  getSettings(): { autoUpdateEnabled?: boolean; lastSeenVersion?: string };
  saveSettings(changes: { autoUpdateLastCheckAt?: string; lastSeenVersion?: string }): Promise<unknown>;
};

type NoticesOptions = {
  notificationStore: Pick<NotificationStore, 'addNotification' | 'getNotifications' | 'removeById'>;
  settingsManager: UpdateSettings;
  /** The running one. */
  version: string;
  debugLog: DebugLog;
};

/** The notices about newer releases and about an upgrade that has just happened. */
export function createUpdateNotices(options: NoticesOptions) {
  const { notificationStore, settingsManager, version, debugLog } = options;

  /** Replaces an earlier notice, so that there is one, for the newest release. */
  function announceRelease(release: AvailableUpdate, url: string): void {
    for (const { id } of notificationStore.getNotifications().filter(isReleaseNotice)) {
      notificationStore.removeById(id);
    }
    notificationStore.addNotification({
      type: 'update_available',
      title: `Update v${release.version} available`,
      message:
        'Close Kestrelbay and grab the installer from our downloads page. Your data is preserved through updates.',
      targetView: 'home',
      pinned: true,
      actions: [
        { id: 'install', label: 'View Download', primary: true },
        { id: 'later', label: 'Later' },
      ],
      meta: { version: release.version, releaseNotes: null, url },
    });
  }

  /** Says once that a new version runs; the very first start has nothing to compare with and says nothing. */
  async function announceUpgrade(): Promise<void> {
    try {
      const { lastSeenVersion } = settingsManager.getSettings();
      if (lastSeenVersion === version) return;
      if (lastSeenVersion) {
        notificationStore.addNotification({
          type: 'update_completed',
          title: `Updated to v${version}`,
          message: "Your work is preserved. See the changelog for what's new.",
          targetView: 'home',
          meta: { fromVersion: lastSeenVersion, toVersion: version },
        });
      }
      await settingsManager.saveSettings({ lastSeenVersion: version });
    } catch {
      debugLog('[updater] installed-version check failed');
    }
  }

  return { announceRelease, announceUpgrade };
}

function isReleaseNotice({ type }: { type?: string }): boolean {
  return type === 'update_available';
}
