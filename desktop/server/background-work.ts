import { followTimeZone } from '#base/clock/alarm.js';
import { systemClock } from '#base/clock/clock.js';
import { removeLeftovers } from '#base/files/leftovers.js';
import { BACKGROUND_PAUSE_MS } from '#base/processes/work-slices.js';
import { openPastConversations } from '../memory/past-conversations.js';
import { markImportedChats } from '../utils/canvas/projects/mark-imported-chats.js';
import { countCurated } from '../utils/jobs/dream-cycle/quality/count-curated.js';
import { announceDamage } from '../utils/jobs/notifications/damage-notices.js';
import { getTaskRoot } from '../utils/jobs/scheduled-tasks/task-folders.js';
import { createTaskLLMHelpers } from '../utils/jobs/scheduled-tasks/task-models.js';
import { createTaskScheduler } from '../utils/jobs/scheduled-tasks/task-scheduler.js';
import { openWritingFiles } from '../utils/writing/pieces/writing-files.js';
import type { RouteContext } from './route-context.js';
import type { ServiceModules } from './service-modules.js';

const FIRST_LIST_DELAY_MS = 3000;
const FIRST_COUNT_DELAY_MS = 15_000;
const GHOST_CLEANUP_DELAY_MS = 20_000;

/** What runs by itself once the server answers. A failure in one of them concerns nobody else. */
export function startBackgroundWork(context: RouteContext, modules: ServiceModules): void {
  const { debugLog, notificationStore, desktopApp, KESTRELBAY_ROOT, notebookManager } = context;
  followTimeZone();
  notificationStore.startNudgeTimer();
  announceDamage(context);
  for (const folder of [desktopApp.userDataDir, KESTRELBAY_ROOT]) void removeLeftovers(folder);
  // Reading the list of a large notebook takes a second, which nobody should wait for at the first click.
  notebookManager.listDomains(context.activeProfileId).catch(() => {
    debugLog('[server] notebook not read');
  });
  void keepImportedChats(context);
  void removeLeftPictures(context);
  context.usageLog.bookLostCalls().catch(() => debugLog('[server] lost calls not booked'));
  try {
    startTaskScheduler(context);
  } catch {
    debugLog('[server] scheduled tasks not set up');
  }
  const ahead = { pauseMs: BACKGROUND_PAUSE_MS };
  // Ten years of conversations take half a second to list, and the Context Explorer opens with them.
  systemClock.after(FIRST_LIST_DELAY_MS, () => {
    const { listConversations } = openPastConversations(context.memoryManager);
    listConversations(ahead).catch(() => debugLog('[server] conversations not listed'));
  });
  // The first count of all that was ever said takes longer, and waits until the first clicks are answered.
  systemClock.after(FIRST_COUNT_DELAY_MS, () => {
    countCurated(context.memoryManager, ahead).catch(() => debugLog('[server] memories not counted'));
  });
  systemClock.after(GHOST_CLEANUP_DELAY_MS, () => {
    modules.keystoneCleanup.cleanupGhostKeystones(context).catch(() => {
      debugLog('[server] ghost keystones not removed');
    });
  });
}

/** Earlier versions left the imported chats of private projects open to programs outside. */
async function keepImportedChats({
  projectIndexUtils,
  memoryManager,
  debugLog,
}: RouteContext): Promise<void> {
  try {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    for (const project of projects) await markImportedChats(project, memoryManager);
  } catch {
    debugLog('[server] imported chats of private projects not looked through');
  }
}

async function removeLeftPictures({ getProfileDir, debugLog }: RouteContext): Promise<void> {
  try {
    await openWritingFiles(getProfileDir()).removeLeftPictures();
  } catch {
    debugLog('[server] the pictures of deleted pieces stay');
  }
}

function startTaskScheduler(context: RouteContext): void {
  const { settingsManager, notificationStore, errands, getPort, debugLog } = context;
  const scheduler = createTaskScheduler({
    settingsManager,
    notificationStore,
    errands,
    getProfileRoot: () => getTaskRoot(context),
    getPort,
    llmHelpers: createTaskLLMHelpers(context),
    debugLog,
  });
  globalThis.__kestrelbayEnsureScheduledTasksScheduler = scheduler.ensureScheduledTasksScheduler;
  scheduler.ensureScheduledTasksScheduler();
}
