/*
 * Shows one scheduled task as a card with its state, its controls and, when opened, its details.
 * Running goes through an errand tied to the task's id, and arming and deleting through the shared
 * `changes`, so failures end up in the screen's one notice. While closed, the card shows the last
 * run in brief; opening it swaps that for the full details. A new task, or one the user was led
 * to, is scrolled into view and gets a coloured border.
 */
import { ChevronRight, Ellipsis, Link, MessageSquare, Pencil, Trash2 } from 'lucide-react';
import { useId, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { Menu } from '#lib/ui/menu.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { confirm } from '#lib/window/confirm.js';
import { formatScheduleTime } from '#lib/words/format-times.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { PublicScheduledTask, TaskRunAnswer } from '#shared/plans/scheduled-tasks.js';
import { beginToAsk } from '../lumora/chat/ask-lumora.js';
import { ArmBox } from './arm-box.js';
import { LastRun } from './last-run.js';
import { TaskDetails } from './task-details.js';
import { TaskRunStatusBadge } from './task-run-status-badge.js';
import { TASKS_PATH, type TaskChanges, taskPath } from './use-scheduled-tasks.js';

type TaskCardProps = {
  /**
   * Comes from the list as last loaded. The card keeps no copy, so a reload shows through
   * directly.
   */
  task: PublicScheduledTask;
  /** The task has just come: the screen shows it, and marks it. */
  isNew: boolean;
  /** The user was led to it. */
  isWanted: boolean;
  /**
   * Off, it disables Run and changes the button's tooltip; editing, deleting and opening the card
   * stay possible.
   */
  isExecutionOn: boolean;
  changes: TaskChanges;
  onEdit: () => void;
};

export function TaskCard({ task, isNew, isWanted, isExecutionOn, changes, onEdit }: TaskCardProps) {
  // A description equal to the cron string means that there are no better words for it, and the
  // card says "At times of its own" with the string. The duration is compared with null further
  // down, so that a run of 0 ms is still shown.
  const { name, schedule, scheduleDescription, lastRunAt, lastRunDurationMs, missedAt } = task;
  // Ties the toggle button to the area it opens. Each card needs its own id, as many stand on one
  // page. The area itself stays in the page while closed, merely hidden, so the reference has a
  // target.
  const detailsId = useId();
  // `TaskDetails` is mounted only while this is true, so a closed card does not poll for its runs.
  // Opening it again starts with fresh state inside.
  const [isOpen, setIsOpen] = useState(false);
  // Named by the task's id, so that the runs of different cards are kept apart. After a run the
  // task list is named as changed, since the last status, time and duration stand there.
  const run = useErrand<TaskRunAnswer>(`scheduled-task/${task.id}`, {
    path: taskPath(task, '/run'),
    failure: 'The task was not run',
    tell: changes.tellFailure,
    // A request can succeed and still not run the task: an answer with `disabled` in it carries
    // the reason in `error`, which is shown like a failure. Other answers need no message, as the
    // card shows the result.
    onDone: (answer) => 'disabled' in answer && changes.tellFailure(`The task was not run: ${answer.error}`),
    changes: [TASKS_PATH],
  });

  // The toggle button's area is stretched over the whole head by its `after` layer. Text and
  // controls that have to be hovered or pressed themselves are `relative`, which lifts them above
  // that layer; a new control in the head without it would open the card instead. The `ref` is a
  // function from outside the component and so stays the same between renders, which keeps the
  // card from scrolling back each time the list is refreshed.
  return (
    <SubjectItem
      ref={isNew || isWanted ? bringIntoView : undefined}
      className={classNames('rounded-lg border bg-panel', isNew || isWanted ? 'border-sun' : 'border-line')}
    >
      <div className="relative flex flex-wrap items-start gap-x-4 gap-y-2 p-4 pb-3">
        <IconButton
          label="Toggle details"
          size="small"
          // All of the head opens the task, but for the controls in it.
          className="-mr-3 -ml-1 after:absolute after:inset-0 after:rounded-lg"
          aria-expanded={isOpen}
          aria-controls={detailsId}
          onClick={() => setIsOpen(!isOpen)}
        >
          <ChevronRight className={classNames('transition-transform', isOpen && 'rotate-90')} />
        </IconButton>
        <div className="min-w-56 flex-1">
          <h2 className="flex items-center gap-2 font-semibold text-base">
            <SubjectName className="min-w-0 break-words">{name}</SubjectName>
            {isNew && <Badge tone="sun">New</Badge>}
            {task.exposeHttp && (
              <Link role="img" aria-label="HTTP exposed" className="size-3.5 shrink-0 text-ink-faint" />
            )}
          </h2>
          <p className="mt-1 flex flex-wrap items-center gap-x-3 gap-y-1 text-ink-faint text-sm">
            <span title={`cron: ${schedule}`} className="relative text-ink-soft">
              {scheduleDescription === schedule ? `At times of its own (${schedule})` : scheduleDescription}
            </span>
            <TaskRunStatusBadge status={task.lastRunStatus} />
            {lastRunAt && <RelativeTime time={lastRunAt} />}
            {lastRunDurationMs !== null && <span className="tabular-nums">{lastRunDurationMs}ms</span>}
          </p>
        </div>
        {missedAt && !run.isRunning && (
          <p className="relative order-last w-full text-sm text-sun">
            Missed on {formatScheduleTime(missedAt)}: Kestrelbay was closed, or the computer asleep. Press Run
            to make up for it.
          </p>
        )}
        <ArmBox task={task} isExecutionOn={isExecutionOn} changes={changes} />
        <div className="relative flex items-center gap-1.5">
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
          <Menu
            align="end"
            trigger={
              <IconButton label={`More for ${name}`} size="small">
                <Ellipsis />
              </IconButton>
            }
            entries={[
              { label: 'Edit', icon: <Pencil />, onSelect: onEdit },
              {
                label: 'Have Lumora change it',
                icon: <MessageSquare />,
                // Ends in a colon and a space, so the user can go on with what should change.
                onSelect: () => beginToAsk(`Change my scheduled task “${name}”: `),
              },
              {
                label: 'Delete',
                icon: <Trash2 />,
                isDanger: true,
                // The menu does not wait for the deletion, which is why the promise is dropped
                // here on purpose.
                onSelect: () => void askToDelete(task, changes),
              },
            ]}
          />
        </div>
      </div>
      {!isOpen && <LastRun task={task} onOpen={() => setIsOpen(true)} />}
      <div id={detailsId} hidden={!isOpen} className="border-line border-t p-4">
        {isOpen && <TaskDetails task={task} />}
      </div>
    </SubjectItem>
  );
}

/**
 * Called with the element when the card appears, and with null when it goes. "nearest" scrolls as
 * little as needed, and not at all if the card is already in full view.
 */
function bringIntoView(card: HTMLElement | null): void {
  card?.scrollIntoView({ block: 'nearest' });
}

/**
 * Asks first, and sends the request only after a yes. The request is handed over as a function, so
 * that `change` decides when to start it and can report a failure under the given text. The last
 * argument names the deletion of just this task.
 */
async function askToDelete(task: PublicScheduledTask, changes: TaskChanges): Promise<void> {
  const isMeant = await confirm({
    title: `Delete "${task.name}"?`,
    message: 'This cannot be undone.',
    confirmLabel: 'Delete',
    isDestructive: true,
  });
  // A refusal ends it here, with nothing sent and no message.
  if (!isMeant) return;
  await changes.change(
    'The task was not deleted',
    () => sendJson('DELETE', taskPath(task)),
    `delete ${task.id}`,
  );
}
