/*
 * Runs one task on request, through the errands service, and answers with the finished run. The
 * task is looked up, handed to the runner with the model helpers and the errand's signal, and its
 * result is added to the task's history. When execution is turned off, the answer says so and no
 * history is written.
 */
import { type Request, Router } from 'express';
import type { ScheduledTask, TaskRunAnswer } from '#shared/plans/scheduled-tasks.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { isExecutionEnabled } from '../../utils/jobs/scheduled-tasks/execution-gate.js';
import type { ScheduledTaskStore } from '../../utils/jobs/scheduled-tasks/scheduled-task-store.js';
import { createTaskLLMHelpers } from '../../utils/jobs/scheduled-tasks/task-models.js';
import { nameRun, runScheduledTask } from '../../utils/jobs/scheduled-tasks/task-runner.js';

type RunContext = Pick<
  RouteContext,
  'localInference' | 'settingsManager' | 'debugLog' | 'clock' | 'errands' | 'writeMemo'
> & {
  store: ScheduledTaskStore;
  requireTask: (id: string) => Promise<ScheduledTask>;
  getRoot: () => string;
};

/** Runs a task at once, armed or not, and answers when it has ended. */
export function createRunRoute(context: RunContext) {
  const { errands, store, requireTask, getRoot, settingsManager, debugLog, clock } = context;
  const models = createTaskLLMHelpers(context);

  return Router().post(
    '/scheduled-tasks/:id/run',
    errands.route(({ params }) => nameRun(params), runTask, { endsWithPart: true }),
  );

  // The signal is passed on to the runner, so ending the errand can end a task that would never
  // stop by itself.
  async function runTask(req: Request<{ id: string }>, { signal }: ErrandRun): Promise<TaskRunAnswer> {
    const task = await requireTask(req.params.id);
    // The address by which the caller has reached this server.
    const outputUrlBase = `${req.protocol}://${req.get('host')}/api/scheduled-tasks/${task.id}/output`;
    const run = await runScheduledTask({
      task,
      taskRoot: getRoot(),
      runId: store.genRunId(),
      triggeredBy: 'manual',
      ...models,
      outputUrlBase: task.exposeHttp ? outputUrlBase : null,
      signal,
      executionEnabled: isExecutionEnabled(settingsManager),
      debugLog,
      clock,
    });
    // This is an ordinary answer with status 200, not a Refusal, and it returns before the history
    // is touched.
    if ('disabled' in run) {
      const error =
        'Scheduled task execution is turned off. Turn it on under Tasks → Scheduled to run task code.';
      return { ...run, error };
    }
    // Failed runs are stored as well: an error in the task's code comes back as a run with status
    // "error".
    await store.appendRunHistory(task.id, run);
    return { run };
  }
}
