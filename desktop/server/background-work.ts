import { followTimeZone } from '#base/clock/alarm.js';
import { systemClock } from '#base/clock/clock.js';
import { removeLeftovers } from '#base/files/leftovers.js';
import { BACKGROUND_PAUSE_MS } from '#base/processes/work-slices.js';
import { DAY_MS, MINUTE_MS } from '#shared/values/durations.js';
import { openPastConversations } from '../memory/past-conversations.js';
import { retitleConversation } from '../memory/retitle-conversation.js';
import { markImportedChats } from '../utils/canvas/projects/mark-imported-chats.js';
import { countCurated } from '../utils/jobs/dream-cycle/quality/count-curated.js';
import { announceDamage } from '../utils/jobs/notifications/damage-notices.js';
import { getTaskRoot } from '../utils/jobs/scheduled-tasks/task-folders.js';
import { createTaskLLMHelpers } from '../utils/jobs/scheduled-tasks/task-models.js';
import { createTaskScheduler } from '../utils/jobs/scheduled-tasks/task-scheduler.js';
import { sweepPictures } from '../utils/system/images/picture-sweep.js';
import { requireProfileRoot } from '../utils/system/profiles/profile-root.js';
import { openWritingFiles } from '../utils/writing/pieces/writing-files.js';
import type { RouteContext } from './route-context.js';
import type { ServiceModules } from './service-modules.js';

const FIRST_LIST_DELAY_MS = 3000;
const FIRST_COUNT_DELAY_MS = 15_000;
const GHOST_CLEANUP_DELAY_MS = 20_000;
/** It reads every text of the profile, which nobody waits for. */
const PICTURE_SWEEP_DELAY_MS = MINUTE_MS;

/** What runs by itself once the server answers. */
export function startBackgroundWork(context: RouteContext, modules: ServiceModules): void {
  const { debugLog, notificationStore, desktopApp, KESTRELBAY_ROOT, memoryManager } = context;
  /** A failure in one of them concerns nobody else. */
  const attempt = async (work: () => unknown): Promise<void> => {
    try {
      await work();
    } catch {
      debugLog('[server] background work failed');
    }
  };
  const attemptAfter = (delayMs: number, work: () => unknown) =>
    systemClock.after(delayMs, () => void attempt(work));

  followTimeZone();
  notificationStore.startNudgeTimer();
  announceDamage(context);
  for (const folder of [desktopApp.userDataDir, KESTRELBAY_ROOT]) void removeLeftovers(folder);
  // Reading the list of a large notebook takes a second, which nobody should wait for at the first click.
  void attempt(() => context.notebookManager.listDomains(context.activeProfileId));
  void attempt(() => keepImportedChats(context));
  const tidyWriting = () => attempt(() => openWritingFiles(context.getProfileDir()).tidyUp());
  void tidyWriting();
  desktopApp.on('before-quit', tidyWriting);
  void attempt(() => context.usageLog.bookLostCalls());
  void attempt(() => startTaskScheduler(context));
  const ahead = { pauseMs: BACKGROUND_PAUSE_MS };
  // Ten years of conversations take half a second to list, and the Context Explorer opens with them.
  attemptAfter(FIRST_LIST_DELAY_MS, async () => {
    await openPastConversations(memoryManager).listConversations(ahead);
    await retitleTalk(context);
  });
  // The first count of all that was ever said takes longer, and waits until the first clicks are answered.
  attemptAfter(FIRST_COUNT_DELAY_MS, () => countCurated(memoryManager, ahead));
  attemptAfter(GHOST_CLEANUP_DELAY_MS, () => modules.keystoneCleanup.cleanupGhostKeystones(context));
  // Once a day, as the application may never be closed.
  const sweepDaily = () => {
    attemptAfter(DAY_MS, sweepDaily);
    return sweepPictures(requireProfileRoot(context.resolvedPaths));
  };
  attemptAfter(PICTURE_SWEEP_DELAY_MS, sweepDaily);
}

/** Earlier versions left the imported chats of private projects open to programs outside. */
async function keepImportedChats({ projectIndexUtils, memoryManager }: RouteContext): Promise<void> {
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  for (const project of projects) await markImportedChats(project, memoryManager);
}

/** Earlier versions left what was said in a project under the name that it had then. */
async function retitleTalk({ projectIndexUtils, memoryManager }: RouteContext): Promise<void> {
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  for (const { primaryGraphId = '', name } of projects) {
    await retitleConversation(memoryManager, primaryGraphId, name);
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
