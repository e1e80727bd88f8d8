import type { TaskRunAnswer } from '../../../../shared/scheduled-tasks.js';
import { sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { TWEET_DRAFTS, type TweetsProfileEditor } from '../use-tweets-profile.js';

/** Runs the task that has drafts written, without waiting for its time. */
export function useGenerateDraft({ saved }: Pick<TweetsProfileEditor, 'saved'>) {
  const { attempt, isRunning } = useAttempts();

  async function generateDraftNow(): Promise<void> {
    const taskId = saved?.scheduledTaskId;
    if (!taskId) return showToast('Save your profile first');
    // The task would end without a draft, and call it a success.
    if (!saved.enabled) return showToast('Drafting is off. Turn it on under Voice & schedule first.', 5000);
    await attempt('Generate failed', async () => {
      const path = `/api/scheduled-tasks/${encodeURIComponent(taskId)}/run`;
      const answer = await sendJson<TaskRunAnswer>('POST', path);
      const { status, error } = 'run' in answer ? answer.run : { status: 'unknown', error: answer.error };
      if (status === 'success') showToast('Draft generated — see Pending below');
      else showToast(`Run ${status}: ${error || 'run failed'}`, 5000, 'error');
      await reloadAnswers(TWEET_DRAFTS);
    });
  }

  return { isGenerating: isRunning(), generateDraftNow };
}
