import { TWEET_SITE, tweetPageUrl } from '#shared/news/tweet-page.js';
import type { QuotedTweet, TrendTweet, TweetMedia } from '#shared/news/twitter-trends.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readIncludes, readWholeText, type TweetIncludes } from '../../twitter-import/tweet-to-memory.js';

/** A tweet that trends may be made of. */
export type CollectedTweet = TrendTweet & {
  /** Whose search has found it; null when it comes from the feed. */
  interestTitle: string | null;
};

const MAX_QUOTED_LENGTH = 600;

/** What both questions to X ask for beside the tweets, so that they can be shown without another one. */
export const INCLUDED_FIELDS = {
  expansions: 'author_id,attachments.media_keys,referenced_tweets.id,referenced_tweets.id.author_id',
  'user.fields': 'name,username,verified',
  'media.fields': 'type,url,preview_image_url,width,height,alt_text',
};

export function listTweets(answer: JsonRecord): JsonRecord[] {
  return listOf(answer.data).filter(isRecord);
}

/** How many X says there are, which may be more than it gives. */
export function countTweets(answer: JsonRecord): number {
  const { result_count: count } = recordOf(answer.meta);
  return typeof count === 'number' ? count : listTweets(answer).length;
}

/** Turns tweets of an answer into what the curator and the digest show. */
export function createTweetReader(
  answer: JsonRecord,
  origin: Pick<CollectedTweet, 'sourceType' | 'interestTitle'>,
): (tweet: JsonRecord) => CollectedTweet {
  const includes = readIncludes(answer.includes);
  return (tweet) => {
    const metrics = recordOf(tweet.public_metrics);
    return {
      ...describeTweet(tweet, includes),
      createdAt: textOf(tweet.created_at),
      text: readWholeText(tweet),
      likes: Number(metrics.like_count) || 0,
      retweets: Number(metrics.retweet_count) || 0,
      replies: Number(metrics.reply_count) || 0,
      quotes: Number(metrics.quote_count) || 0,
      media: extractMedia(tweet, includes),
      quotedTweet: extractQuotedTweet(tweet, includes),
      ...origin,
    };
  };
}

/** Whoever answers or quotes a tweet has thought about it, which counts for more than a like. */
export function engagementScore({
  likes,
  retweets,
  replies,
  quotes,
}: Pick<CollectedTweet, 'likes' | 'retweets' | 'replies' | 'quotes'>): number {
  return likes + 2 * retweets + 3 * replies + 3 * quotes;
}

function describeTweet({ id, author_id }: JsonRecord, { users }: TweetIncludes) {
  const author = users.get(author_id) ?? {};
  const [tweetId, authorUsername] = [textOf(id), textOf(author.username)];
  return {
    tweetId,
    url: authorUsername ? tweetPageUrl(authorUsername, tweetId) : `https://${TWEET_SITE}/i/status/${tweetId}`,
    authorUsername,
    authorName: textOf(author.name),
    authorVerified: author.verified === true,
  };
}

function extractMedia({ attachments }: JsonRecord, { media }: TweetIncludes): TweetMedia[] {
  return listOf(recordOf(attachments).media_keys)
    .map((key) => media.get(key) ?? {})
    .map(({ type, url, preview_image_url, width, height, alt_text }) => ({
      type: (textOf(type) || 'photo') as TweetMedia['type'],
      url: textOf(url) || textOf(preview_image_url),
      width: Number(width) || null,
      height: Number(height) || null,
      altText: textOf(alt_text),
    }))
    .filter(({ url }) => url);
}

function extractQuotedTweet(tweet: JsonRecord, includes: TweetIncludes): QuotedTweet | null {
  const reference = listOf(tweet.referenced_tweets)
    .map(recordOf)
    .find(({ type }) => type === 'quoted');
  if (!reference) return null;
  const quoted = includes.tweets.get(reference.id);
  if (!quoted) return { tweetId: textOf(reference.id), unavailable: true };
  return {
    ...describeTweet(quoted, includes),
    text: cutText(readWholeText(quoted), MAX_QUOTED_LENGTH),
    createdAt: textOf(quoted.created_at) || null,
  };
}
