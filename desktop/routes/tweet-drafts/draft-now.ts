import { Router } from 'express';
import type { TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { DRAFT_NOW, type DraftRunAnswer } from '#shared/writing/tweet-drafts.js';
import type { RouteContext } from '../../server/route-context.js';
import { DRAFT_NOW_CODE } from '../../utils/feeds/tweet-drafts/managed-task-code.js';
import { readProfile } from '../../utils/feeds/tweet-drafts/tweets-profile.js';
import { createScheduledTaskStore } from '../../utils/jobs/scheduled-tasks/scheduled-task-store.js';
import { runScheduledTask } from '../../utils/jobs/scheduled-tasks/task-runner.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';

/** Writes a draft at once, and answers when that has ended. */
export function createDraftNowRoute(
  context: DraftsContext & Pick<RouteContext, 'errands' | 'settingsManager'>,
) {
  const { errands, getProfileDir, debugLog, clock } = context;
  const store = createScheduledTaskStore({ ...context, getProfileRoot: getProfileDir });

  return Router().post(
    '/tweet-drafts/draft-now',
    errands.route(DRAFT_NOW, async (_req, { signal }): Promise<DraftRunAnswer> => {
      const { scheduledTaskId } = await readProfile(requireDraftsFolder(context));
      const task = scheduledTaskId ? await store.getTask(scheduledTaskId) : null;
      const run = await runScheduledTask({
        // What the application has brought with it, never what is stored: that may have been changed.
        task: { id: task?.id ?? DRAFT_NOW, name: 'Tweets', code: DRAFT_NOW_CODE },
        taskRoot: getProfileDir(),
        runId: store.genRunId(),
        triggeredBy: 'manual',
        signal,
        // The user's leave is for programs that others may have written.
        executionEnabled: true,
        debugLog,
        clock,
      });
      if ('disabled' in run) throw new Error('Drafts cannot be written on this computer');
      if (task) await store.appendRunHistory(task.id, run satisfies TaskRunEntry);
      return { run };
    }),
  );
}
