/*
 * Offers to delete retweets that are stored as memories, and renders nothing while their number is
 * unknown or zero. The query asks for one tweet at most, since only `total` is used. Deleting
 * waits for a confirmation, then the server purges them and the answers are fetched again, which
 * takes the notice away once the total is 0.
 */
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { confirm } from '#lib/window/confirm.js';
import { countOf } from '#lib/words/count-of.js';
import type { IngestedTweets } from '#shared/imports/imported-tweets.js';
import { X_PATH } from './x-imports.js';

/** Earlier versions have imported retweets as if they were the user's own words. */
export function StoredRetweets() {
  const { data } = useAnswer<IngestedTweets>(`${X_PATH}/tweets?kind=retweet&limit=1`);
  if (!data?.total) return null;
  const retweets = countOf(data.total, 'retweet');
  const purge = () =>
    confirm({
      title: `Delete ${retweets}?`,
      message: 'They leave the memory of this profile. Your own tweets, replies and quotes stay.',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: async () => {
        // The purge has to end before the reload, or the old total could come back.
        await sendJson('POST', `${X_PATH}/purge-retweets`);
        await reloadAnswers(X_PATH);
      },
    });
  return (
    <div className="my-3">
      <Notice
        tone="info"
        action={
          <Button size="small" onClick={purge}>
            Delete…
          </Button>
        }
      >
        {retweets} of an earlier import stand among your memories as if they were your own words.
      </Notice>
    </div>
  );
}
