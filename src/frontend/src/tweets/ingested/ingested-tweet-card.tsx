/*
 * Draws one imported tweet: a line of facts, the text with its links expanded, and its pictures.
 * The username, time, metrics, media and link list may be missing, and the parts that need them
 * are then left out. The work on links and pictures is left to expandTweetLinks and TweetPhoto.
 */
import { Badge, type BadgeTone } from '#lib/ui/badge.js';
import { Card } from '#lib/ui/card.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { WebLink } from '#lib/ui/web-link.js';
import { formatAgo, formatMoment } from '#lib/words/format-times.js';
import type { IngestedTweet, TweetKind } from '#shared/imports/imported-tweets.js';
import { tweetPageUrl } from '#shared/news/tweet-page.js';
import { expandTweetLinks } from './expand-tweet-links.js';
import { TweetPhoto } from './tweet-photo.js';

/**
 * The Record type demands an entry for each TweetKind. The card still reads it with optional
 * chaining, so a kind that has no entry at run time shows its raw name on the badge instead of
 * breaking the list.
 */
const KINDS: Record<TweetKind, { label: string; tone: BadgeTone }> = {
  original: { label: 'Original', tone: 'violet' },
  reply: { label: 'Reply', tone: 'info' },
  quote: { label: 'Quote', tone: 'sun' },
  retweet: { label: 'Retweet', tone: 'good' },
};

/**
 * The link to the tweet needs both the username and the id, because its address is built from the
 * two.
 */
export function IngestedTweetCard({ tweet }: { tweet: IngestedTweet }) {
  const { id, text, timestamp, kind, username, publicMetrics, media, urls } = tweet;
  // Only photos and animated GIFs are drawn, and other media are passed over. A tweet without
  // media gets an empty list, so its length can be read without a further check.
  const photos = media?.filter(({ type }) => type === 'photo' || type === 'animated_gif') ?? [];
  return (
    <Card label="Tweet" className="flex flex-col gap-2 p-4!">
      <header className="flex items-start gap-3 text-ink-faint text-xs">
        <p className="min-w-0 flex-1 leading-5">
          <span className="mr-2">
            <Badge tone={KINDS[kind]?.tone}>{KINDS[kind]?.label ?? kind}</Badge>
          </span>
          {username && `@${username}`}
          {username && timestamp && ' · '}
          {timestamp && (
            <>
              {formatMoment(timestamp)} · <RelativeTime time={timestamp} format={formatAgo} />
            </>
          )}
          {publicMetrics && (
            <>
              {' · '}
              <span className="whitespace-nowrap">{formatMetrics(publicMetrics)}</span>
            </>
          )}
        </p>
        {username && id && (
          <span className="shrink-0 leading-5">
            <WebLink address={tweetPageUrl(username, id)}>View on X</WebLink>
          </span>
        )}
      </header>
      <p className="whitespace-pre-wrap break-words">{expandTweetLinks(text, urls)}</p>
      {photos.length > 0 && (
        <div className="flex flex-wrap gap-2 empty:hidden">
          {photos.map((photo) => (
            <TweetPhoto key={photo.localPath ?? photo.url} photo={photo} />
          ))}
        </div>
      )}
    </Card>
  );
}

/**
 * A count that is absent reads as 0, and the grouping of digits follows the reader's locale. With
 * only a like_count of 1200, an English locale gives "1,200♥ · 0↻ · 0↩".
 */
function formatMetrics(metrics: NonNullable<IngestedTweet['publicMetrics']>): string {
  const { like_count: likes = 0, retweet_count: retweets = 0, reply_count: replies = 0 } = metrics;
  return `${likes.toLocaleString()}♥ · ${retweets.toLocaleString()}↻ · ${replies.toLocaleString()}↩`;
}
