import { join } from 'node:path';
import { systemClock } from '../../src/backend/base/clock/clock.js';
import { removeLeftovers } from '../../src/backend/base/files/leftovers.js';
import { getDataFolders } from '../../src/backend/base/paths/data-root.js';
import { announceDamage } from '../utils/notifications/damage-notices.js';
import { resolveActiveProfileId } from '../utils/profiles/partnerships.js';
import type { ScheduledTasksModule } from '../utils/scheduled-tasks/scheduled-task-types.js';
import { createTaskScheduler } from '../utils/scheduled-tasks/task-scheduler.js';
import type { RouteContext } from './route-context.js';
import type { ServiceModules } from './service-modules.js';

const GHOST_CLEANUP_DELAY_MS = 20_000;

/** What runs by itself once the server answers. A failure in one of them concerns nobody else. */
export function startBackgroundWork(context: RouteContext, modules: ServiceModules): void {
  const { debugLog, notificationStore, desktopApp, KESTRELBAY_ROOT, notebookManager } = context;
  notificationStore.startNudgeTimer();
  announceDamage(context);
  for (const folder of [desktopApp.userDataDir, KESTRELBAY_ROOT]) void removeLeftovers(folder);
  // Reading the list of a large notebook takes a second, which nobody should wait for at the first click.
  notebookManager.listDomains(context.activeProfileId).catch(() => {
    debugLog('[server] notebook not read');
  });
  try {
    if (modules.scheduledTasks) startTaskScheduler(context, modules.scheduledTasks);
  } catch {
    debugLog('[server] scheduled tasks not set up');
  }
  systemClock.after(GHOST_CLEANUP_DELAY_MS, () => {
    modules.keystoneCleanup.cleanupGhostKeystones(context).catch(() => {
      debugLog('[server] ghost keystones not removed');
    });
  });
}

function startTaskScheduler(context: RouteContext, tasks: ScheduledTasksModule): void {
  const { settingsManager, notificationStore, localInference, getPort, debugLog } = context;
  const scheduler = createTaskScheduler({
    tasks,
    settingsManager,
    notificationStore,
    getProfileRoot: () => getTaskRoot(context),
    getPort,
    llmHelpers: tasks.createTaskLLMHelpers({ localInference, settingsManager, debugLog, getPort }),
    debugLog,
  });
  globalThis.__kestrelbayEnsureScheduledTasksScheduler = scheduler.ensureScheduledTasksScheduler;
  scheduler.ensureScheduledTasksScheduler();
}

function getTaskRoot({
  getProfileDir,
  KESTRELBAY_ROOT,
  settingsManager,
  activeProfileId,
}: RouteContext): string {
  try {
    return getProfileDir();
  } catch {
    const profileId = resolveActiveProfileId(null, { settingsManager, activeProfileId });
    return join(getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT, profileId);
  }
}
