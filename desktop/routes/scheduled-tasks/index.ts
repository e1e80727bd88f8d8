/*
 * Builds the router for scheduled tasks: it lists, reads, creates, changes and deletes them, and
 * mounts the sibling routers for the execution switch, manual runs and output. One store is
 * created here and shared by the handlers below and by the execution and run routes. The handlers
 * check the raw request, call the store, and answer with a public shape instead of the stored
 * record. Whatever cannot be done is thrown as a Refusal that carries the HTTP status.
 */
import { Router } from 'express';
import type { TaskAnswer, TaskDeleted, TaskList } from '#shared/plans/scheduled-tasks.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { validateCron } from '../../utils/jobs/scheduled-tasks/cron-match.js';
import { findMissedRun } from '../../utils/jobs/scheduled-tasks/find-missed-run.js';
import { publicScheduledTaskShape } from '../../utils/jobs/scheduled-tasks/public-scheduled-task-shape.js';
import {
  createScheduledTaskStore,
  MAX_TASKS,
} from '../../utils/jobs/scheduled-tasks/scheduled-task-store.js';
import { getTaskRoot } from '../../utils/jobs/scheduled-tasks/task-folders.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createExecutionRoutes } from './execution.js';
import { createOutputRoutes } from './output.js';
import { createRunRoute } from './run.js';

type TaskRoutesContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'errands'
  | 'settingsManager'
  | 'activeProfileId'
  | 'KESTRELBAY_ROOT'
  | 'getProfileDir'
  | 'localInference'
  | 'revealPath'
  | 'openFolder'
  | 'clock'
  | 'writeMemo'
>;

/** The programs that the user has written, or had written, to run by the clock. */
export function createScheduledTasksRoutes(context: TaskRoutesContext) {
  const { debugLog, settingsManager, clock } = context;
  // A function, not a path: the folder is worked out again at each call, so a changed profile
  // folder takes effect without building the routes anew.
  const getRoot = () => getTaskRoot(context);
  const store = createScheduledTaskStore({ getProfileRoot: getRoot, settingsManager, clock });
  const router = Router();

  // The run and output routes get this too, so an unknown id ends in the same 404 everywhere.
  async function requireTask(id: string) {
    return (await store.getTask(id)) ?? refuseUnknown();
  }

  router.use(createExecutionRoutes({ settingsManager, debugLog, store }));

  router.get('/scheduled-tasks', async (_req, res) => {
    const tasks = await store.listTasks();
    res.json({
      tasks: tasks.map((task) => {
        // When no run was missed, the spread adds nothing and the key is absent, which callers may
        // test with "in".
        const missedAt = findMissedRun(task, clock);
        return { ...publicScheduledTaskShape(task), ...(missedAt && { missedAt }) };
      }),
      max: MAX_TASKS,
    } satisfies TaskList);
  });

  router.get('/scheduled-tasks/:id', async ({ params }, res) => {
    const task = await requireTask(params.id);
    // Only this route asks for the run history; the others answer without that option.
    res.json({ task: publicScheduledTaskShape(task, { includeHistory: true }) } satisfies TaskAnswer);
  });

  router.post('/scheduled-tasks', async ({ body }, res) => {
    const { name, description, code, schedule, enabled, exposeHttp } = recordOf(body);
    if (!textOf(name)) throw new Refusal(400, 'name is required');
    // Only the type counts: an empty text is accepted as code.
    if (typeof code !== 'string') throw new Refusal(400, 'code is required');
    requireSchedule(schedule);
    const task = await store.createTask({ name, description, code, schedule, enabled, exposeHttp });
    res.json({ task: publicScheduledTaskShape(task) } satisfies TaskAnswer);
  });

  router.patch('/scheduled-tasks/:id', async ({ params, body }, res) => {
    const changes = recordOf(body);
    // Asks whether the key is present, not whether it has a value: a null schedule is refused,
    // while a change without one skips the check.
    if ('schedule' in changes) requireSchedule(changes.schedule);
    // The schedule was checked first, so a bad one gives 400 even when the id is unknown.
    const task = (await store.updateTask(params.id, changes)) ?? refuseUnknown();
    res.json({ task: publicScheduledTaskShape(task) } satisfies TaskAnswer);
  });

  router.delete('/scheduled-tasks/:id', async ({ params }, res) => {
    if (!(await store.deleteTask(params.id))) refuseUnknown();
    res.json({ success: true } satisfies TaskDeleted);
  });

  return router.use(
    createRunRoute({ ...context, store, requireTask, getRoot }),
    createOutputRoutes({ ...context, requireTask, getRoot }),
  );
}

/**
 * Takes any value, since the body is unchecked; null, for example, is answered with "cron
 * expression must be a string".
 */
function requireSchedule(schedule: unknown): void {
  const check = validateCron(schedule);
  if (!check.valid) throw new Refusal(400, `invalid schedule: ${check.error}`);
}

/**
 * Returning never lets this stand to the right of ?? and leaves the task's type without null.
 */
function refuseUnknown(): never {
  throw new Refusal(404, 'task not found');
}
