/*
 * Reads the profile of the drafts together with its scheduled task and saves changes to it. A save
 * sends only the changed fields, and the server's answer replaces the shown one, so the profile is
 * not loaded again. `changeTweetsProfile` does this without the hook; `saveNow` wraps it in an
 * attempt, keyed by the names of the changed fields.
 */
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { TweetsProfile, TweetsProfileAnswer } from '#shared/writing/tweet-drafts.js';

export const TWEET_DRAFTS = '/api/tweet-drafts';
const PATH = `${TWEET_DRAFTS}/profile`;

export type TweetsProfileEditor = ReturnType<typeof useTweetsProfile>;

/** Who the drafts are written for. */
export function useTweetsProfile() {
  const { data, error, isLoading } = useAnswer<TweetsProfileAnswer>(PATH);
  const { attempt, isRunning } = useAttempts();
  return {
    saved: data?.profile ?? null,
    managedTask: data?.managedTask ?? null,
    error,
    isLoading,
    isSaving: isRunning(),
    /** Saves a single change, for switches, which take effect at once. */
    saveNow: (change: Partial<TweetsProfile>) =>
      attempt('Save failed', () => changeTweetsProfile(change), Object.keys(change).join()),
  };
}

/**
 * If the request fails, the error goes to the caller and the shown profile stays as it was.
 */
export async function changeTweetsProfile(change: Partial<TweetsProfile>): Promise<TweetsProfileAnswer> {
  const answer = await sendJson<TweetsProfileAnswer>('PUT', PATH, change);
  setAnswer<TweetsProfileAnswer>(PATH, () => answer);
  // Neither reload is awaited, so the caller has the saved profile without waiting for these other
  // answers.
  void reloadAnswers('/api/scheduled-tasks');
  void reloadAnswers(`${TWEET_DRAFTS}/other-accounts`);
  return answer;
}
