import { Router } from 'express';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { TweetsProfile, TweetsProfileAnswer } from '#shared/writing/tweet-drafts.js';
import type { RouteContext } from '../../server/route-context.js';
import { findManagedTask, isStale, syncManagedTask } from '../../utils/feeds/tweet-drafts/managed-task.js';
import { applyChanges, changeProfile, readProfile } from '../../utils/feeds/tweet-drafts/tweets-profile.js';
import { createScheduledTaskStore } from '../../utils/jobs/scheduled-tasks/scheduled-task-store.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';

/** For whom drafts are written. The task that has them written follows each change. */
export function createProfileRoutes(context: DraftsContext & Pick<RouteContext, 'settingsManager'>) {
  const { debugLog, clock } = context;
  const store = createScheduledTaskStore({ ...context, getProfileRoot: context.getProfileDir });
  const router = Router();

  router.get('/tweet-drafts/profile', onFailure({ error: 'Failed to read profile' }), async (_req, res) => {
    const profile = await readProfile(requireDraftsFolder(context));
    const task = await findManagedTask(profile, store);
    const managedTask = task && { ...task, templateStale: isStale(task) };
    res.json({ profile, managedTask } satisfies TweetsProfileAnswer);
  });

  router.put(
    '/tweet-drafts/profile',
    onFailure({ error: 'Failed to save profile' }),
    async ({ body }, res) => {
      const profile = await changeProfile(requireDraftsFolder(context), async (stored) => {
        const changes = recordOf(body);
        const changed = applyChanges(stored, changes);
        const taskId = (await concernsTask(stored, changes))
          ? await syncManagedTask(changed, { store, debugLog })
          : stored.scheduledTaskId;
        return {
          ...changed,
          scheduledTaskId: taskId ?? stored.scheduledTaskId,
          updatedAt: new Date(clock.now()).toISOString(),
        };
      });
      const managedTask = await findManagedTask(profile, store);
      res.json({ success: true, profile, managedTask } satisfies TweetsProfileAnswer & { success: true });
    },
  );

  /** Syncing disarms the task. A switch such as that for the tone profile must not end the drafts that the user has ordered. */
  async function concernsTask(stored: TweetsProfile, changes: JsonRecord): Promise<boolean> {
    const task = await findManagedTask(stored, store);
    return !task || isStale(task) || 'cadence' in changes || 'scheduleTime' in changes;
  }

  return router;
}
