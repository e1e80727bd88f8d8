import { ChevronRight, Link, Pencil, Trash2 } from 'lucide-react';
import { useId, useState } from 'react';
import { shortenText } from '../../../shared/cut-text.js';
import type { PublicScheduledTask, TaskRunAnswer } from '../../../shared/scheduled-tasks.js';
import { sendJson } from '../lib/api.js';
import { classNames } from '../lib/class-names.js';
import { confirm } from '../lib/confirm.js';
import { Button, IconButton } from '../lib/ui/button.js';
import { Checkbox } from '../lib/ui/checkbox.js';
import { StopButton } from '../lib/ui/stop-button.js';
import { useErrand } from '../lib/use-errand.js';
import { TaskDetails } from './task-details.js';
import { TaskRunStatusBadge } from './task-run-status-badge.js';
import { TASKS_PATH, type TaskChanges, taskPath } from './use-scheduled-tasks.js';

type TaskCardProps = {
  task: PublicScheduledTask;
  isExecutionOn: boolean;
  changes: TaskChanges;
  onEdit: () => void;
};

const MAX_PREVIEW_LENGTH = 240;

export function TaskCard({ task, isExecutionOn, changes, onEdit }: TaskCardProps) {
  const { name, schedule, scheduleDescription, lastRunDurationMs, lastRunError } = task;
  const preview = task.lastRunOutputPreview;
  const detailsId = useId();
  const [isOpen, setIsOpen] = useState(false);
  const run = useErrand<TaskRunAnswer>(`scheduled-task/${task.id}`, {
    path: taskPath(task, '/run'),
    failure: 'The task was not run',
    tell: changes.tellFailure,
    onDone: (answer) => 'disabled' in answer && changes.tellFailure(`The task was not run: ${answer.error}`),
    changes: [TASKS_PATH],
  });
  const toggle = () => setIsOpen(!isOpen);

  return (
    <li className="rounded-lg border border-line bg-panel">
      <div className="relative flex flex-wrap items-center gap-x-3 gap-y-2 p-4">
        <IconButton
          label="Toggle details"
          size="small"
          // All of the head opens the task, but for the controls in it.
          className="after:absolute after:inset-0 after:rounded-lg"
          aria-expanded={isOpen}
          aria-controls={detailsId}
          onClick={toggle}
        >
          <ChevronRight className={classNames('transition-transform', isOpen && 'rotate-90')} />
        </IconButton>
        <div className="min-w-48 flex-1">
          <h2 className="flex items-center gap-2 font-semibold text-base">
            <span className="min-w-0 break-words">{name}</span>
            {task.exposeHttp && (
              <Link role="img" aria-label="HTTP exposed" className="size-3.5 shrink-0 text-info" />
            )}
          </h2>
          <p className="mt-1 flex flex-wrap items-center gap-2 text-ink-faint text-sm">
            <span title={`cron: ${schedule}`} className="relative">
              {scheduleDescription}
            </span>
            <TaskRunStatusBadge status={task.lastRunStatus} />
            {lastRunDurationMs !== null && <span className="tabular-nums">{lastRunDurationMs}ms</span>}
          </p>
          {lastRunError && (
            <p title={lastRunError} className="relative mt-1 line-clamp-2 break-words text-bad text-sm">
              {lastRunError}
            </p>
          )}
        </div>
        <ArmBox task={task} changes={changes} />
        <div className="relative flex items-center gap-1">
          <span title={isExecutionOn ? 'Run this task now' : 'Turn on scheduled task execution to run tasks'}>
            <Button
              size="small"
              isBusy={run.isRunning}
              disabled={!isExecutionOn}
              onClick={() => void run.start()}
            >
              {run.isRunning ? 'Running…' : 'Run'}
            </Button>
          </span>
          <StopButton errand={run} label={`Stop ${name}`} />
          <IconButton label="Edit" size="small" onClick={onEdit}>
            <Pencil />
          </IconButton>
          <IconButton label="Delete" size="small" onClick={() => askToDelete(task, changes)}>
            <Trash2 />
          </IconButton>
        </div>
      </div>
      {preview && (
        <button
          type="button"
          title="Click to expand full output history"
          onClick={toggle}
          className="block w-full border-line border-t px-4 py-2 text-left text-ink-faint text-xs hover:text-ink-soft"
        >
          <span className="line-clamp-3 break-words">
            Latest:{' '}
            <span className="font-mono text-ink-soft [font-variant-ligatures:none]">
              {shortenText(preview, MAX_PREVIEW_LENGTH)}
            </span>
          </span>
        </button>
      )}
      <div id={detailsId} hidden={!isOpen} className="border-line border-t p-4">
        {isOpen && <TaskDetails task={task} />}
      </div>
    </li>
  );
}

/** A task may be armed at any time: it waits until execution is turned on. */
function ArmBox({ task, changes }: Pick<TaskCardProps, 'task' | 'changes'>) {
  // Shown at once, whatever older answers say that are still on their way; then what the server says holds.
  const [wanted, setWanted] = useState<boolean | null>(null);
  const isArmed = wanted ?? task.enabled;
  const isWaiting = isArmed && !task.effectiveEnabled;

  async function arm(enabled: boolean): Promise<void> {
    setWanted(enabled);
    const failure = `The task was not ${enabled ? 'armed' : 'disarmed'}`;
    await changes.change(failure, () => sendJson('PATCH', taskPath(task), { enabled }), `arm ${task.id}`);
    setWanted(null);
  }

  return (
    <span
      className="relative"
      title={
        isWaiting
          ? 'Armed, but scheduled execution is off — nothing will run'
          : 'Arm this task to fire on its schedule'
      }
    >
      <Checkbox
        label={isWaiting ? 'armed (execution off)' : isArmed ? 'armed' : 'not armed'}
        isChecked={isArmed}
        disabled={wanted !== null}
        onChange={arm}
      />
    </span>
  );
}

async function askToDelete(task: PublicScheduledTask, changes: TaskChanges): Promise<void> {
  const isMeant = await confirm({
    title: `Delete "${task.name}"?`,
    message: 'This cannot be undone.',
    confirmLabel: 'Delete',
    isDestructive: true,
  });
  if (!isMeant) return;
  await changes.change(
    'The task was not deleted',
    () => sendJson('DELETE', taskPath(task)),
    `delete ${task.id}`,
  );
}
