/*
 * Reads and switches the setting that lets scheduled tasks run, and checks cron expressions.
 * Switching saves the setting first and then acts on it: turning on starts the scheduler, turning
 * off ends the tasks that are running. The cron check needs neither the setting nor the store.
 */
import { Router } from 'express';
import type { CronAnswer, ExecutionSwitch } from '#shared/plans/scheduled-tasks.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { describeCron, validateCron } from '../../utils/jobs/scheduled-tasks/cron-match.js';
import { isExecutionEnabled } from '../../utils/jobs/scheduled-tasks/execution-gate.js';
import type { ScheduledTaskStore } from '../../utils/jobs/scheduled-tasks/scheduled-task-store.js';
import { endRunningTasks } from '../../utils/jobs/scheduled-tasks/task-runner.js';

type ExecutionContext = Pick<RouteContext, 'settingsManager' | 'debugLog'> & {
  store: Pick<ScheduledTaskStore, 'planAnew'>;
};

/** Whether the user's programs may run at all, which is off until the user has said yes. */
export function createExecutionRoutes({ settingsManager, debugLog, store }: ExecutionContext) {
  const router = Router();

  router.get('/scheduled-tasks-execution', (_req, res) => {
    res.json({ enabled: isExecutionEnabled(settingsManager) } satisfies ExecutionSwitch);
  });

  router.post('/scheduled-tasks-execution', async ({ body }, res) => {
    // Only a literal true turns execution on; "true", 1 or a missing value turn it off.
    const enabled = recordOf(body).enabled === true;
    // Must be read before saveSettings, after which the gate would already say yes and planAnew
    // would not run.
    const isNewlyAllowed = enabled && !isExecutionEnabled(settingsManager);
    await settingsManager.saveSettings({ scheduledTasksExecutionEnabled: enabled });
    debugLog(`[scheduled-tasks] the user turned execution ${enabled ? 'on' : 'off'}`);
    if (isNewlyAllowed) {
      // A failure here is only logged: the permission is already saved, and the scheduler still
      // starts.
      await store.planAnew().catch(() => debugLog('[scheduled-tasks] time of the permission not noted'));
    }
    if (enabled) startScheduler();
    else endRunningTasks();
    res.json({ enabled } satisfies ExecutionSwitch);
  });

  router.post('/scheduled-tasks/validate-cron', ({ body }, res) => {
    const schedule = String(recordOf(body).schedule ?? '').trim();
    const check = validateCron(schedule);
    const answer: CronAnswer = check.valid ? { valid: true, description: describeCron(schedule) } : check;
    res.json(answer);
  });

  return router;
}

/** Else the tasks would wait for the next start of the application. */
function startScheduler(): void {
  try {
    // Does nothing while no scheduler has been registered under this name.
    globalThis.__kestrelbayEnsureScheduledTasksScheduler?.();
  } catch {
    // The setting is saved, and the next start finds it.
  }
}
