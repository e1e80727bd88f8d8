import type { AutoUpdater } from '../utils/system/updates/auto-updater.js';
import { getMainWindow, type MainProcess } from './main-process.js';

/** The one updater, loaded when first asked for: nothing on the way to the first screen needs it. */
export function createUpdaterGetter(main: MainProcess): () => Promise<AutoUpdater> {
  let updater: Promise<AutoUpdater> | undefined;

  async function loadUpdater(): Promise<AutoUpdater> {
    const [{ createAutoUpdater }, { createSafeFetch }, { notificationStore }] = await Promise.all([
      import('../utils/system/updates/auto-updater.js'),
      import('../utils/system/http/safe-fetch.js'),
      import('../utils/jobs/notifications/notification-store.js'),
    ]);
    return createAutoUpdater({
      shell: main.shell,
      debugLog: main.log.debugLog,
      notificationStore,
      settingsManager: main.settings,
      getMainWindow: () => getMainWindow(main),
      safeFetch: createSafeFetch(),
    });
  }

  return () => {
    updater ??= loadUpdater();
    return updater;
  };
}
