/*
 * Tells whether the scheduled task behind the drafts is on, what it waits for if not, and how its
 * last run ended. The task is fetched by its id, and effectiveEnabled then sets the tone, the
 * button and the sentence together. From the managedTask handed in come only the id and the
 * templateStale flag.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { openView } from '#lib/window/navigation.js';
import { formatAgo } from '#lib/words/format-times.js';
import type { PublicScheduledTask, TaskAnswer } from '#shared/plans/scheduled-tasks.js';
import type { ManagedTweetTask } from '#shared/writing/tweet-drafts.js';

/** Whether drafts that the user wants do come, or what they still wait for. */
export function ManagedTaskNote({ managedTask }: { managedTask: ManagedTweetTask | null }) {
  // Its own answer follows what happens to the task elsewhere.
  const { data } = useAnswer<TaskAnswer>(
    managedTask && `/api/scheduled-tasks/${encodeURIComponent(managedTask.id)}`,
  );
  // This also covers a managedTask of null, which has no id to ask for.
  if (!data) return null;
  const { task } = data;
  const { effectiveEnabled, lastRunAt, lastRunStatus } = task;
  return (
    <Notice
      tone={effectiveEnabled ? 'info' : 'warning'}
      action={
        <Button
          size="small"
          look={effectiveEnabled ? 'quiet' : 'secondary'}
          onClick={() => openView('scheduledTasks', task.id)}
        >
          {effectiveEnabled ? 'Open Scheduled' : 'Turn it on there'}
        </Button>
      }
    >
      {describeState(task)}
      {managedTask?.templateStale && ' Save the profile first: that brings the task up to date.'}
      {lastRunAt && (
        <span className="block text-ink-faint">
          Last run {formatAgo(lastRunAt)}: {lastRunStatus ?? 'unknown'}
        </span>
      )}
    </Notice>
  );
}

/**
 * The order decides what the user is told first. When scheduled tasks are turned off as a whole,
 * that is named before the task's own switch, since turning on the task alone would not be enough.
 */
function describeState({ effectiveEnabled, executionDisabled }: PublicScheduledTask): string {
  if (effectiveEnabled) return 'Drafts come on your schedule.';
  if (executionDisabled) return 'Waits for you: scheduled tasks are turned off under Tasks → Scheduled.';
  return 'Waits for you: its task is off under Tasks → Scheduled, as after each change of its time.';
}
