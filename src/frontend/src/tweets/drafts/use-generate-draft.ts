import type { TaskRunAnswer } from '../../../../shared/scheduled-tasks.js';
import { confirm } from '../../lib/confirm.js';
import { showToast } from '../../lib/toast.js';
import { useErrand } from '../../lib/use-errand.js';
import { turnExecutionOn } from '../../scheduled-tasks/execution-panel.js';
import { TWEET_DRAFTS, type TweetsProfileEditor } from '../use-tweets-profile.js';

/** Runs the task that has drafts written, without waiting for its time. */
export function useGenerateDraft({ saved, saveNow }: Pick<TweetsProfileEditor, 'saved' | 'saveNow'>) {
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
    // Without it the task ends without a draft, and calls it a success.
    if (saved.enabled || (await turnDraftingOn())) await drafting.start();
  }

  function turnDraftingOn(): Promise<boolean> {
    return confirm({
      title: 'Turn drafting on?',
      message: 'While it is off, no drafts are written. You can turn it off again under Voice & schedule.',
      confirmLabel: 'Turn on and draft',
      work: () => saveNow({ enabled: true }),
    });
  }

  async function runIfAllowed(): Promise<void> {
    if (await turnExecutionOn()) await drafting.start();
  }

  return { drafting, generateDraftNow };
}
