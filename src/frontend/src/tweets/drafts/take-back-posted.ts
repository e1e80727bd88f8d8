import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';

/** Makes a draft again of what was marked as posted by mistake. */
export function takeBackPosted(id: string): Promise<boolean> {
  return attempt('It did not come back', async () => {
    await sendJson('POST', `${TWEET_DRAFTS}/posted/${encodeURIComponent(id)}/take-back`);
    await reloadAnswers(TWEET_DRAFTS);
  });
}
