/*
 * Starts a run that writes one draft and tells its outcome in a toast. The returned drafting
 * errand carries the state of that run for the caller.
 */
import { explainReason } from '#lib/server/explain-failure.js';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import { DRAFT_NOW, type DraftRunAnswer } from '#shared/writing/tweet-drafts.js';
import { TWEET_DRAFTS, type TweetsProfileEditor } from '../use-tweets-profile.js';

/** Has one draft written at once, whether or not they come by themselves. */
export function useGenerateDraft({ saved }: Pick<TweetsProfileEditor, 'saved'>) {
  const drafting = useErrand<DraftRunAnswer>(DRAFT_NOW, {
    path: `${TWEET_DRAFTS}/draft-now`,
    failure: 'Generate failed',
    changes: [TWEET_DRAFTS],
    // A finished errand can still bring a run that failed, so the status decides which toast
    // appears. An empty error is explained as 'run failed'.
    onDone({ run: { status, error } }) {
      if (status === 'success') showToast('Draft generated — see Pending below', undefined, 'success');
      else showToast(`Run ${status}: ${explainReason(error || 'run failed')}`, 5000, 'error');
    },
  });

  async function generateDraftNow(): Promise<void> {
    // Nothing is sent while the profile is absent or has no scheduled task.
    if (!saved?.scheduledTaskId) return showToast('Save your profile first');
    await drafting.start();
  }

  return { drafting, generateDraftNow };
}
