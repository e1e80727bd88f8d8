/*
 * Renders the author's name, badge, handle and the tweet's age as siblings without a wrapper, so
 * that the parent's layout arranges them.
 */
import { BadgeCheck } from 'lucide-react';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { formatDigestAge } from '#lib/words/format-times.js';

type TweetAuthorProps = {
  tweet: { authorName: string; authorUsername: string; authorVerified: boolean; createdAt: string | null };
};

/** Who has written a tweet, and how long ago. */
export function TweetAuthor({ tweet }: TweetAuthorProps) {
  // Empty strings fall through like missing values: the name gives way to the username and then to
  // "unknown". Without a time the age is left out together with its dot.
  const { authorName, authorUsername, authorVerified, createdAt } = tweet;
  return (
    <>
      <span className="min-w-0 truncate font-medium text-ink">
        {authorName || authorUsername || 'unknown'}
      </span>
      {authorVerified && <BadgeCheck aria-label="Verified" className="size-4 shrink-0 text-info" />}
      <span>@{authorUsername || 'unknown'}</span>
      {createdAt && (
        <span>
          · <RelativeTime time={createdAt} format={formatDigestAge} />
        </span>
      )}
    </>
  );
}
