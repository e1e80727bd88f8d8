import type { RouteContext } from '#desktop/server/route-context.js';
import type { Settings } from '#desktop/settings/settings.js';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { describeCron, validateCron } from '../../../jobs/scheduled-tasks/cron-match.js';
import { publicScheduledTaskShape } from '../../../jobs/scheduled-tasks/public-scheduled-task-shape.js';
import {
  createScheduledTaskStore,
  type TaskFields,
} from '../../../jobs/scheduled-tasks/scheduled-task-store.js';
import { requireProfileRoot } from '../../../system/profiles/profile-root.js';
import { describeParameters, flag, text } from '../../../tools/catalogue/parameters.js';
import { askToRewrite } from '../../../tools/consent/ask-to-rewrite.js';
import { readText, requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily } from '../tool-types.js';

type TaskServices = Pick<RouteContext, 'getProfileDir' | 'resolvedPaths' | 'clock'> & {
  settingsManager: Pick<Settings, 'getSettings'>;
};

const id = text('The id of the task, from `list_scheduled_tasks`');
const schedule = text('Five cron fields: minute, hour, day of the month, month, day of the week');
const enabled = flag('Has no effect: only the user can switch a task on or off, on this screen');
const SCRIPT =
  'JavaScript: the body of an async function in Node, with fetch and require. `await kestrelbay.llm(prompt)` has a model write a text, `kestrelbay.write(filename, content)` keeps a file, `kestrelbay.read(filename)` reads it in a later run, `kestrelbay.log(text)` notes something. What it returns is kept as well, and shown to the user.';
/** Without it, a task on what the user has done would ask a model that has not been told. */
const OWN_THINGS =
  'The model that it asks knows of to-dos, ideas and projects only what the script puts into the prompt. It reads them by `await (await fetch("http://127.0.0.1:" + process.env.PORT + "/api/todos?status=done")).json()`, which needs no key. `/api/todos?status=done` (or `open`) answers {todos: [{text, notes, createdAt, completedAt}]}, `/api/ideas` {ideas: [{summary, originalContext, createdAt}]}, `/api/projects/list` [{name, description, createdAt, lastOpenedAt}]. Times are ISO 8601. If there is nothing to tell, have it return that instead of asking the model.';
const exposeHttp = flag("Whether others may read the task's output over HTTP without the user's key");

/**
 * The assistant writes scheduled tasks, and never has them run: the user switches each one on, and has to do so again when
 * the assistant has changed its code.
 */
export function createScheduledTaskTools({
  getProfileDir,
  resolvedPaths,
  settingsManager,
  clock,
}: TaskServices): ToolFamily {
  const store = createScheduledTaskStore({
    getProfileRoot() {
      try {
        return getProfileDir();
      } catch {
        // Where the scheduler looks then.
        return requireProfileRoot(resolvedPaths);
      }
    },
    settingsManager,
    clock,
  });

  async function listTasks() {
    const tasks = (await store.listTasks()).map((task) => publicScheduledTaskShape(task));
    return { tasks, count: tasks.length };
  }

  async function readTask(args: JsonRecord) {
    const id = requireText(args, 'id');
    const task = (await store.getTask(id)) ?? refuseUnknown(id);
    return { task: publicScheduledTaskShape(task, { includeHistory: true }) };
  }

  async function createTask(args: JsonRecord) {
    const name = requireText(args, 'name');
    const code = textOf(args.code);
    if (!code) throw new ToolError('code is required');
    const task = await store.createTask({
      name,
      description: textOf(args.description),
      code,
      schedule: requireSchedule(readText(args, 'schedule')),
      exposeHttp: args.exposeHttp === true,
      enabled: false,
    });
    return { task: publicScheduledTaskShape(task) };
  }

  async function updateTask(args: JsonRecord) {
    const id = requireText(args, 'id');
    const changes: TaskFields = {
      ...(typeof args.name === 'string' && { name: args.name }),
      ...(typeof args.description === 'string' && { description: args.description }),
      ...(typeof args.code === 'string' && { code: args.code }),
      ...(typeof args.schedule === 'string' && { schedule: requireSchedule(args.schedule.trim()) }),
      ...(typeof args.exposeHttp === 'boolean' && { exposeHttp: args.exposeHttp }),
    };
    const task = await store.updateTask(id, ({ code }) => {
      // What the user has switched on is the code as it was.
      const isNewCode = 'code' in changes && changes.code !== code;
      return isNewCode ? { ...changes, enabled: false } : changes;
    });
    return { task: publicScheduledTaskShape(task ?? refuseUnknown(id)) };
  }

  /** The user knows what runs by itself, when it does, and who sees what comes of it. */
  async function askToChange(args: JsonRecord): Promise<ConsentQuestion | null> {
    const task = await store.getTask(requireText(args, 'id'));
    if (!task) return null;
    const schedule = requireSchedule(textOf(args.schedule).trim() || task.schedule);
    // With other code it is switched off.
    const staysOn = task.enabled && textOf(args.code || task.code) === task.code;
    const rewrite = askToRewrite('its code', [{ before: task.code, after: args.code }]);
    const changes = [
      rewrite && `Its code is replaced:\n\n${rewrite.message}`,
      staysOn && schedule !== task.schedule && `It is switched on, and would run: ${describeCron(schedule)}.`,
      args.exposeHttp === true &&
        !task.exposeHttp &&
        'Others could read its output over HTTP without your key.',
    ].filter(Boolean);
    if (changes.length === 0) return null;
    return {
      title: `Change the scheduled task “${task.name}”?`,
      message: changes.join('\n\n'),
      confirmLabel: 'Change it',
      isDestructive: rewrite !== null,
    };
  }

  async function askToDelete(args: JsonRecord) {
    const task = await store.getTask(requireText(args, 'id'));
    return (
      task && {
        title: `Delete the scheduled task “${task.name}”?`,
        message: `${task.description ? `${task.description}\n` : ''}Its code and the history of its runs go with it.`,
        confirmLabel: 'Delete',
        isDestructive: true,
      }
    );
  }

  async function deleteTask(args: JsonRecord) {
    const id = requireText(args, 'id');
    if (!(await store.deleteTask(id))) refuseUnknown(id);
    return { success: true, deletedId: id };
  }

  return {
    view: 'scheduledTasks',
    place: 'the Scheduled Tasks view',
    tools: [
      {
        name: 'list_scheduled_tasks',
        description:
          "Lists the user's scheduled tasks with their code, their schedule also in words, whether they are switched on, and how the last run went. Use it to find a task by its name before you edit it.",
        parameters: describeParameters({}),
        source: 'the output of scheduled tasks',
        needsYes: false,
        run: listTasks,
      },
      {
        name: 'read_scheduled_task',
        description:
          'Reads one scheduled task with its whole code and its last 20 runs: how each ended, how long it took, its log, its error and the files that it wrote.',
        parameters: describeParameters({ id }, ['id']),
        source: 'the output of a scheduled task',
        needsYes: false,
        run: readTask,
      },
      {
        name: 'create_scheduled_task',
        description:
          'Creates a scheduled task, switched off. It runs once the user has switched it on and also allows scheduled tasks to run at all. Tell the user plainly what the code does.',
        parameters: describeParameters(
          {
            name: text('A short name for the list'),
            description: text('One line on what it is for'),
            code: text(`${SCRIPT} ${OWN_THINGS}`),
            schedule,
            enabled,
            exposeHttp,
          },
          ['name', 'code', 'schedule'],
        ),
        needsYes: false,
        run: createTask,
      },
      {
        name: 'update_scheduled_task',
        description:
          'Changes what you name of a scheduled task. With other code the task is switched off, until the user has looked at it and switches it on again: tell them so.',
        parameters: describeParameters(
          {
            id,
            name: text('The new name'),
            description: text('The new description'),
            code: text(`The whole new script, not a part of it. ${SCRIPT} ${OWN_THINGS}`),
            schedule,
            enabled,
            exposeHttp,
          },
          ['id'],
        ),
        needsYes: askToChange,
        run: updateTask,
      },
      {
        name: 'delete_scheduled_task',
        description:
          'Deletes a scheduled task with the history of its runs. Call it only when the user explicitly asks to delete this task. To stop a task and keep it, the user switches it off.',
        parameters: describeParameters({ id }, ['id']),
        needsYes: askToDelete,
        run: deleteTask,
      },
      {
        name: 'validate_cron',
        description:
          'Checks a schedule and tells in words when it is due. Confirm that with the user before you create or change a task.',
        parameters: describeParameters({ schedule }, ['schedule']),
        needsYes: false,
        run(args) {
          const expression = readText(args, 'schedule');
          const check = validateCron(expression);
          return check.valid ? { valid: true, description: describeCron(expression) } : check;
        },
      },
    ],
  };
}

function requireSchedule(schedule: string): string {
  const check = validateCron(schedule);
  if (!check.valid) throw new ToolError(`invalid schedule: ${check.error}`);
  return schedule;
}

function refuseUnknown(id: string): never {
  throw new ToolError(`Task not found: ${id}`);
}
