import type { PublicScheduledTask, TaskAnswer } from '../../../../shared/scheduled-tasks.js';
import type { ManagedTweetTask } from '../../../../shared/tweet-drafts.js';
import { formatAgo } from '../../lib/format-times.js';
import { openView } from '../../lib/navigation.js';
import { Button } from '../../lib/ui/button.js';
import { Notice } from '../../lib/ui/notice.js';
import { useAnswer } from '../../lib/use-answer.js';

/** Whether drafts come by themselves, and where the user sees to it. */
export function ManagedTaskNote({ managedTask }: { managedTask: ManagedTweetTask | null }) {
  // Only the tasks' own route knows whether the user lets them run.
  const { data } = useAnswer<TaskAnswer>(
    managedTask && `/api/scheduled-tasks/${encodeURIComponent(managedTask.id)}`,
  );
  if (!data) return null;
  const { task } = data;
  const lastRun =
    task.lastRunAt && `Last run ${formatAgo(task.lastRunAt)}: ${task.lastRunStatus ?? 'unknown'}. `;
  return (
    <Notice
      tone={task.effectiveEnabled ? 'info' : 'warning'}
      action={
        <Button size="small" look="quiet" onClick={() => openView('scheduledTasks')}>
          Open Scheduled
        </Button>
      }
    >
      {lastRun}
      {describeState(task)}
      {managedTask?.templateStale && ' Save the profile to bring the task up to date.'}
    </Notice>
  );
}

function describeState({ name, effectiveEnabled, executionDisabled }: PublicScheduledTask): string {
  if (effectiveEnabled) return 'Drafts come on your schedule.';
  if (executionDisabled) {
    return 'Drafts do not come by themselves: scheduled tasks are turned off. Turn them on under Tasks → Scheduled.';
  }
  return `Drafts do not come by themselves until you turn on “${name}” under Tasks → Scheduled. Another time for it turns it off again.`;
}
