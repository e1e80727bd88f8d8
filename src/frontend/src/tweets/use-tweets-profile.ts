import { useState } from 'react';
import type { TweetsProfile, TweetsProfileAnswer } from '../../../shared/tweet-drafts.js';
import { sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { reloadAnswers, setAnswer, useAnswer } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';

export const TWEET_DRAFTS = '/api/tweet-drafts';
const PATH = `${TWEET_DRAFTS}/profile`;

export type TweetsProfileEditor = ReturnType<typeof useTweetsProfile>;

/** Who the drafts are written for, with what the user has changed and not saved yet. */
export function useTweetsProfile() {
  const { data, error, isLoading } = useAnswer<TweetsProfileAnswer>(PATH);
  const [edits, setEdits] = useState<Partial<TweetsProfile>>({});
  const { attempt, isRunning } = useAttempts();
  const saved = data?.profile ?? null;

  async function send(change: Partial<TweetsProfile>): Promise<void> {
    const answer = await sendJson<TweetsProfileAnswer>('PUT', PATH, change);
    setAnswer<TweetsProfileAnswer>(PATH, () => answer);
    void reloadAnswers('/api/scheduled-tasks');
  }

  return {
    saved,
    profile: saved && { ...saved, ...edits },
    managedTask: data?.managedTask ?? null,
    error,
    isLoading,
    isSaving: isRunning(),
    isChanged: Object.keys(edits).length > 0,
    edit: (change: Partial<TweetsProfile>) => setEdits((others) => ({ ...others, ...change })),
    save: () =>
      attempt('Save failed', async () => {
        await send({ ...saved, ...edits });
        // What was typed meanwhile is still to be saved.
        setEdits((now) => (now === edits ? {} : now));
        // Saving switches the task off, so that nothing runs that the user has not just seen.
        showToast('Saved — scheduled task disabled');
      }),
    /** For switches, which take effect at once. */
    saveNow: (change: Partial<TweetsProfile>) =>
      attempt('Save failed', () => send(change), Object.keys(change).join()),
  };
}
