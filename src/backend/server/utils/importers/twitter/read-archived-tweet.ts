/*
 * Turns one entry of an archive's tweet list into the memory that gets stored. An entry has to
 * pass the id check first, as the later steps rely on a non-empty id. Its text can be read on its
 * own, which lets the caller drop retweets and look up the whole long post before the memory is
 * built from tweet, account, long post and copied media.
 */
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { describeMedia, type StagedMedium } from './archived-media.js';
import type { LongPost } from './long-posts.js';
import {
  ARCHIVE_TAG,
  keepFilled,
  TWEET_TYPE,
  type TweetAccount,
  type TweetMemory,
  timelineOf,
  titleOf,
  writeTweetTags,
} from './tweet-memory.js';
import { unescapeText } from './unescape-text.js';

/** A quoted tweet is told only by its address at the end of the text. */
const STATUS_PAGE = /^https?:\/\/(?:www\.|mobile\.)?(?:x|twitter)\.com\/\w+\/status\/(\d+)/i;

/** An entry of the list of tweets; null when it is none. The oldest archives have no object around it. */
export function readArchivedTweet(entry: unknown): (JsonRecord & { id_str: string }) | null {
  const tweet = recordOf(recordOf(entry).tweet ?? entry);
  // An id that is missing, empty or not a string makes the entry null, and the caller passes over
  // it.
  return typeof tweet.id_str === 'string' && tweet.id_str ? { ...tweet, id_str: tweet.id_str } : null;
}

/**
 * Unescaped but not trimmed. Long posts are unescaped too, so the beginnings of both can be
 * compared.
 */
export function textOfTweet(tweet: JsonRecord): string {
  return unescapeText(textOf(tweet.full_text) || textOf(tweet.text));
}

export function archiveTweetToMemoryEntry(
  tweet: JsonRecord & { id_str: string },
  account: TweetAccount,
  { whole, staged }: { whole?: LongPost; staged: readonly StagedMedium[] },
): TweetMemory {
  const quotedId = textOf(tweet.quoted_status_id_str) || findQuotedId(tweet);
  // A quote wins over a reply: a tweet that is both gets only the kind 'quote', while the id it
  // replies to still goes into the data.
  const kind = quotedId ? 'quote' : tweet.in_reply_to_status_id_str ? 'reply' : 'original';
  const tags = writeTweetTags({ id: tweet.id_str, lang: textOf(tweet.lang), kinds: [kind] }, account);
  const media = describeMedia(tweet, staged);
  // With a whole post, its text and links replace those of the tweet, while hashtags and mentions
  // still come from the tweet. A count of "12" becomes 12, a missing one 0.
  return {
    timestamp: parseTwitterDate(tweet.created_at),
    type: TWEET_TYPE,
    content: whole?.text ?? textOfTweet(tweet).trim(),
    tags: ['source:twitter', ARCHIVE_TAG, 'speaker:user', ...tags.tweet, ...tags.kinds, ...tags.account],
    conversationId: timelineOf(account),
    conversationTitle: titleOf(account),
    data: keepFilled({
      tweetId: tweet.id_str,
      twitterUserId: account.userId,
      twitterUsername: account.username,
      publicMetrics: {
        like_count: Number(tweet.favorite_count) || 0,
        retweet_count: Number(tweet.retweet_count) || 0,
        reply_count: 0,
        quote_count: 0,
      },
      entities:
        whole || isRecord(tweet.entities)
          ? { ...reduceEntities(recordOf(tweet.entities)), ...(whole && { urls: whole.urls }) }
          : null,
      inReplyToUserId: tweet.in_reply_to_user_id_str,
      inReplyToStatusId: tweet.in_reply_to_status_id_str,
      inReplyToScreenName: tweet.in_reply_to_screen_name,
      quotedStatusId: quotedId || null,
      media: media.length > 0 ? media : null,
    }),
  };
}

function findQuotedId(tweet: JsonRecord): string {
  const text = textOfTweet(tweet).trimEnd();
  // The text holds the short address, so that is matched, and its expanded form tells the target.
  // An empty address must be ruled out, because every text ends with an empty string.
  const last = listOf(recordOf(tweet.entities).urls)
    .map(recordOf)
    .find(({ url }) => textOf(url) && text.endsWith(textOf(url)));
  const [, id = ''] = STATUS_PAGE.exec(textOf(last?.expanded_url)) ?? [];
  // Long posts end in their own address.
  return id === tweet.id_str ? '' : id;
}

function reduceEntities({ urls, hashtags, user_mentions, media }: JsonRecord) {
  return {
    urls: listOf(urls)
      .map(recordOf)
      .map(({ url, expanded_url, display_url }) => ({
        url,
        expanded_url: expanded_url ?? null,
        display_url: display_url ?? null,
      })),
    hashtags: hashtags ?? [],
    user_mentions: user_mentions ?? [],
    media: media ?? [],
  };
}

/** "Sat Sep 28 07:15:00 +0000 2024" as ISO 8601. */
function parseTwitterDate(value: unknown): string {
  // An unreadable date becomes the present time, since toISOString throws on an invalid one.
  const date = new Date(textOf(value));
  return (Number.isNaN(date.getTime()) ? new Date() : date).toISOString();
}
