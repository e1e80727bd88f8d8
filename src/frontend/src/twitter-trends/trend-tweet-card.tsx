/*
 * Shows one tweet as a card: its author and source above, then the text, media and quoted tweet,
 * and the counts of reactions below. Media and quoted tweet appear only if the tweet has them. The
 * button in the header and the media share one handler, which opens the tweet outside the app.
 */
import { ExternalLink, Heart, type LucideIcon, MessageCircle, Repeat2 } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { IconButton } from '#lib/ui/button.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import { TWEET_SITE, tweetPageUrl } from '#shared/news/tweet-page.js';
import type { TrendTweet } from '#shared/news/twitter-trends.js';
import { formatCompactCount } from './format-compact-count.js';
import { QuotedTweetCard } from './quoted-tweet-card.js';
import { TweetAuthor } from './tweet-author.js';
import { TweetMediaGrid } from './tweet-media-grid.js';

/**
 * Looked up by the source type of a tweet, so a new type needs an entry here. The const assertion
 * keeps each tone a literal type and not just a string.
 */
const SOURCES = {
  feed: {
    label: 'your feed',
    tone: 'violet',
    title:
      "From your Twitter home timeline — pre-filtered by Twitter's algorithm based on who you follow + engage with.",
  },
  search: {
    label: 'search',
    tone: 'info',
    title: 'From a broad Twitter search of the firehose. Not necessarily from accounts you follow.',
  },
} as const;

export function TrendTweetCard({ tweet }: { tweet: TrendTweet }) {
  const { text, media, quotedTweet, likes, retweets, replies } = tweet;
  // A tweet that does not say where it came from is labelled as found by search.
  const source = SOURCES[tweet.sourceType ?? 'search'];
  // An empty address counts as missing as well, and the link is then built from the author's
  // username and the tweet's id. It is worked out on the click and not on each render.
  const open = () => openExternalLink(tweet.url || tweetPageUrl(tweet.authorUsername, tweet.tweetId));
  return (
    <article className="flex flex-col gap-2 rounded-lg bg-panel p-4">
      <header className="flex flex-wrap items-center gap-x-1.5 gap-y-1 text-ink-faint text-xs">
        <TweetAuthor tweet={tweet} />
        <span title={source.title} className="ml-1">
          <Badge tone={source.tone}>{source.label}</Badge>
        </span>
        <IconButton label={`Open on ${TWEET_SITE}`} size="small" className="-my-1 ml-auto" onClick={open}>
          <ExternalLink />
        </IconButton>
      </header>
      <p className="whitespace-pre-wrap break-words">{text}</p>
      {media?.length > 0 && <TweetMediaGrid media={media} onOpen={open} />}
      {quotedTweet && <QuotedTweetCard tweet={quotedTweet} />}
      <footer className="flex gap-4 text-ink-faint text-xs">
        <Count icon={Heart} count={likes} label="likes" />
        <Count icon={Repeat2} count={retweets} label="retweets" />
        <Count icon={MessageCircle} count={replies} label="replies" />
      </footer>
    </article>
  );
}

/**
 * Shows a shortened number, with the full one in the tooltip, written as the user's locale does.
 * The icon is renamed with a capital because JSX takes a lowercase tag for an HTML element.
 */
function Count({ icon: Icon, count, label }: { icon: LucideIcon; count: number; label: string }) {
  return (
    <span title={`${count.toLocaleString()} ${label}`} className="flex items-center gap-1 tabular-nums">
      <Icon aria-hidden className="size-3.5" /> {formatCompactCount(count)}
    </span>
  );
}
