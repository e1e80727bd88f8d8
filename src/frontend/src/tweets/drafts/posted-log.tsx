/*
 * Lists the tweets marked as posted, with two ways to correct the log: an entry can go back to the
 * drafts, or be removed from the log. Removal asks first, sends the request and reloads the
 * answers under TWEET_DRAFTS. The list comes from the parent, which also fetches more of it on
 * request.
 */
import { Send, Trash2, Undo2 } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Row } from '#lib/ui/list/row.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { ShowMore } from '#lib/ui/show-more.js';
import { EmptyState } from '#lib/ui/states.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { formatAgo } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import type { PostedTweet, PostedTweetList } from '#shared/writing/tweet-drafts.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';
import { takeBackPosted } from './take-back-posted.js';

/** What the user has posted. New drafts do not repeat its themes. */
export function PostedLog({ list, onMore }: { list: PostedTweetList | null; onMore: () => void }) {
  // Null is not the same as an empty list: it shows nothing at all, so the user is not told that
  // nothing was posted when that is not known.
  if (!list) return null;
  // The entries may be fewer than the total; ShowMore gets both numbers.
  const { posted, total } = list;
  if (posted.length === 0) {
    return (
      <EmptyState
        icon={<Send />}
        title="Nothing posted yet."
        hint="Mark a draft as posted once it is on X. Later drafts then leave its theme alone."
      />
    );
  }
  return (
    <div className="max-w-3xl">
      <RowList label="Posted tweets" texts={posted.map(({ text }) => text)}>
        {posted.map((tweet) => (
          <Row
            key={tweet.id}
            title={<p className="whitespace-pre-wrap">{tweet.text}</p>}
            facts={
              <span>
                posted <RelativeTime time={tweet.postedAt} format={formatAgo} />
                {tweet.model && ` · ${nameModel(tweet.model)}`}
              </span>
            }
            actions={[
              {
                label: 'Not posted: back to the drafts',
                icon: <Undo2 />,
                // Runs without a question, as it can be reversed by marking the draft as posted
                // again. The void drops the promise, which the menu has no use for.
                onSelect: () => void takeBackPosted(tweet.id),
              },
              {
                label: 'Remove from log',
                icon: <Trash2 />,
                isDanger: true,
                onSelect: () => void removePostedEntry(tweet),
              },
            ]}
          />
        ))}
      </RowList>
      <ShowMore shown={posted.length} total={total} onMore={onMore} />
    </div>
  );
}

async function removePostedEntry({ id }: PostedTweet): Promise<void> {
  const isRemoved = await confirm({
    title: 'Remove this posted-tweet record from your log?',
    message:
      "Use this if you deleted the tweet on X, or if it was a test post you don't want feeding into future draft de-dup context. This does NOT delete the tweet on X itself.",
    confirmLabel: 'Remove',
    isDestructive: true,
    // The entry lies below the address of the drafts, and the reload names that address, as it
    // does for changes to the drafts themselves. If the request fails, the reload is skipped.
    work: async () => {
      await sendJson('DELETE', `${TWEET_DRAFTS}/posted/${encodeURIComponent(id)}`);
      await reloadAnswers(TWEET_DRAFTS);
    },
  });
  // Nothing is said when the user declines.
  if (isRemoved) showToast('Removed from posted log');
}
