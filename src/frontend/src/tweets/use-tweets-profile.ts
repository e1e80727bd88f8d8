import { useState } from 'react';
import type { TweetsProfile, TweetsProfileAnswer } from '../../../shared/tweet-drafts.js';
import { sendJson } from '../lib/api.js';
import { explainFailure } from '../lib/explain-failure.js';
import { showToast } from '../lib/toast.js';
import { reloadAnswers, setAnswer, useAnswer } from '../lib/use-answer.js';

export const TWEET_DRAFTS = '/api/tweet-drafts';
const PATH = `${TWEET_DRAFTS}/profile`;
const FAILURE_SHOWN_MS = 4000;

export type TweetsProfileEditor = ReturnType<typeof useTweetsProfile>;

/** Who the drafts are written for, with what the user has changed and not saved yet. */
export function useTweetsProfile() {
  const { data, error, isLoading } = useAnswer<TweetsProfileAnswer>(PATH);
  const [edits, setEdits] = useState<Partial<TweetsProfile>>({});
  const [isSaving, setIsSaving] = useState(false);
  const saved = data?.profile ?? null;

  async function send(change: Partial<TweetsProfile>): Promise<TweetsProfileAnswer | null> {
    setIsSaving(true);
    try {
      const answer = await sendJson<TweetsProfileAnswer>('PUT', PATH, change);
      setAnswer<TweetsProfileAnswer>(PATH, () => answer);
      void reloadAnswers('/api/scheduled-tasks');
      return answer;
    } catch (error) {
      showToast(`Save failed: ${explainFailure(error, 'HTTP {status}')}`, FAILURE_SHOWN_MS, 'error');
      return null;
    } finally {
      setIsSaving(false);
    }
  }

  return {
    saved,
    profile: saved && { ...saved, ...edits },
    managedTask: data?.managedTask ?? null,
    error,
    isLoading,
    isSaving,
    isChanged: Object.keys(edits).length > 0,
    edit: (change: Partial<TweetsProfile>) => setEdits((others) => ({ ...others, ...change })),
    async save(): Promise<void> {
      const sent = edits;
      const answer = await send({ ...saved, ...sent });
      if (!answer) return;
      // What was typed meanwhile is still to be saved.
      setEdits((now) => (now === sent ? {} : now));
      // Saving switches the task off, so that nothing runs that the user has not just seen.
      showToast('Saved — scheduled task disabled');
    },
    /** For switches, which take effect at once. */
    saveNow: send,
  };
}
