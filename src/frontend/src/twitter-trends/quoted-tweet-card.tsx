/*
 * Shows a tweet quoted within another in one of three forms: a note if it is unavailable, a button
 * that opens it outside the app, or a plain box if it has no address to open.
 */
import { openExternalLink } from '#lib/window/open-external-link.js';
import { TWEET_SITE, tweetPageUrl } from '#shared/news/tweet-page.js';
import type { QuotedTweet } from '#shared/news/twitter-trends.js';
import { TweetAuthor } from './tweet-author.js';

const LOOK = 'rounded-md border border-line bg-ground px-3 py-2 text-left text-sm';

export function QuotedTweetCard({ tweet }: { tweet: QuotedTweet }) {
  // Decided first, since nothing else of the tweet is read in this case.
  if (tweet.unavailable) {
    return (
      <p className={`${LOOK} text-ink-faint italic`}>
        Quoted tweet is unavailable (deleted, protected, or suspended account)
      </p>
    );
  }
  const { url, authorUsername, tweetId, text } = tweet;
  // An empty `url` counts as missing too, and the address is then built from author and id.
  // Without a username there is none.
  const address = url || (authorUsername && tweetPageUrl(authorUsername, tweetId));
  const content = (
    <>
      <span className="flex flex-wrap items-center gap-x-1.5 text-ink-faint text-xs">
        <TweetAuthor tweet={tweet} />
      </span>
      <span className="mt-1 block whitespace-pre-wrap break-words text-ink-soft">{text}</span>
    </>
  );
  // Same look as the button, but nothing to press, as a press would lead nowhere.
  if (!address) return <div className={LOOK}>{content}</div>;
  return (
    <button
      type="button"
      title={`Open quoted tweet on ${TWEET_SITE}`}
      onClick={() => openExternalLink(address)}
      className={`${LOOK} hover:border-line-strong`}
    >
      {content}
    </button>
  );
}
