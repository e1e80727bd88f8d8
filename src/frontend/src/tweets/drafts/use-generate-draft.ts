import type { TaskRunAnswer } from '../../../../shared/scheduled-tasks.js';
import { confirm } from '../../lib/confirm.js';
import { showToast } from '../../lib/toast.js';
import { useErrand } from '../../lib/use-errand.js';
import { switchExecution } from '../../scheduled-tasks/execution-panel.js';
import { changeTweetsProfile, TWEET_DRAFTS, type TweetsProfileEditor } from '../use-tweets-profile.js';

const DRAFTING_IS_OFF =
  'While it is off, no drafts are written. You can turn it off again under Profile & schedule.';
const TASKS_COME_ALONG =
  'Drafts are written by a small program on this computer, so scheduled tasks are turned on as well.\n\nOther tasks that you have armed will then run at their times, too, without asking. Nothing keeps them from reading and changing your files or using the internet, so go on only if you have read their code.';

/** Runs the task that has drafts written, without waiting for its time. */
export function useGenerateDraft({ saved, managedTask }: Pick<TweetsProfileEditor, 'saved' | 'managedTask'>) {
  const taskId = saved?.scheduledTaskId ?? '';
  const drafting = useErrand<TaskRunAnswer>(`scheduled-task/${taskId}`, {
    path: `/api/scheduled-tasks/${encodeURIComponent(taskId)}/run`,
    failure: 'Generate failed',
    changes: [TWEET_DRAFTS],
    onDone(answer) {
      if ('disabled' in answer) void runIfAllowed();
      else if (answer.run.status === 'success') showToast('Draft generated — see Pending below');
      else showToast(`Run ${answer.run.status}: ${answer.run.error || 'run failed'}`, 5000, 'error');
    },
  });

  async function generateDraftNow(): Promise<void> {
    if (!saved || !taskId) return showToast('Save your profile first');
    const areTasksOff = managedTask?.executionDisabled === true;
    // Without it the task ends without a draft, and calls it a success.
    if ((saved.enabled && !areTasksOff) || (await turnDraftingOn(areTasksOff))) await drafting.start();
  }

  /** Asks once for all that keeps drafts from being written. */
  function turnDraftingOn(areTasksOff: boolean): Promise<boolean> {
    return confirm({
      title: 'Turn drafting on?',
      message: areTasksOff ? TASKS_COME_ALONG : DRAFTING_IS_OFF,
      confirmLabel: 'Turn on and draft',
      async work() {
        if (!saved?.enabled) await changeTweetsProfile({ enabled: true });
        if (areTasksOff) await switchExecution(true);
      },
    });
  }

  /** Tasks were turned off elsewhere in the meantime. */
  async function runIfAllowed(): Promise<void> {
    if (await turnDraftingOn(true)) await drafting.start();
  }

  return { drafting, generateDraftNow };
}
