/*
 * Builds memory store entries out of tweets as the X API gives them. `readIncludes` first indexes
 * what a page refers to, and `tweetToMemoryEntry` then takes media and the quoted tweet from those
 * maps, so nothing here makes a request. One set of maps serves a whole page, and it has to come
 * from the same answer as the tweet. `readIncludes` and `readWholeText` also serve the trend
 * collector, so a change to them shows there too.
 */
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  keepFilled,
  TWEET_TYPE,
  type TweetAccount,
  type TweetMemory,
  timelineOf,
  titleOf,
  writeTweetTags,
} from '../../../../src/backend/server/utils/importers/twitter/tweet-memory.js';
import { unescapeText } from '../../../../src/backend/server/utils/importers/twitter/unescape-text.js';

/** What a page of tweets refers to, by key or id. */
export type TweetIncludes = Record<'media' | 'users' | 'tweets', Map<unknown, JsonRecord>>;

/**
 * Items without a key are dropped, and of two with the same key the later wins. Keys stay as X
 * sent them, so a lookup must use the same type: the number 12 would not find the id "12".
 */
export function readIncludes(value: unknown): TweetIncludes {
  const includes = recordOf(value);
  const indexBy = (list: unknown, key: string) =>
    new Map(
      listOf(list)
        .filter(isRecord)
        .filter((item) => item[key])
        .map((item) => [item[key], item]),
    );
  return {
    media: indexBy(includes.media, 'media_key'),
    users: indexBy(includes.users, 'id'),
    tweets: indexBy(includes.tweets, 'id'),
  };
}

/**
 * One matching reference is enough, so a reply that also quotes is true for both types.
 */
export function refersTo(tweet: JsonRecord, type: 'replied_to' | 'quoted' | 'retweeted'): boolean {
  return listReferences(tweet).some((reference) => reference.type === type);
}

const listReferences = (tweet: JsonRecord) => listOf(tweet.referenced_tweets).map(recordOf);

/** Turns a tweet as the X API tells it into what the memory store takes. */
export function tweetToMemoryEntry(
  tweet: JsonRecord,
  account: TweetAccount,
  includes: TweetIncludes,
): TweetMemory {
  // A reply that quotes gives `['reply', 'quote']`. When the list stays empty, the tags say
  // `original` instead, so a tweet is never stored without a kind.
  const kinds = [
    ...(refersTo(tweet, 'replied_to') ? ['reply'] : []),
    ...(refersTo(tweet, 'quoted') ? ['quote'] : []),
  ];
  const id = textOf(tweet.id);
  const tags = writeTweetTags(
    { id, lang: textOf(tweet.lang), kinds: kinds.length > 0 ? kinds : ['original'] },
    account,
  );
  const conversationId = textOf(tweet.conversation_id);
  const media = findMedia(tweet, includes);
  // A tweet without `created_at` gets the time of the import. One without a conversation id gets
  // no `conversation:` tag and is filed under the account's timeline.
  return {
    timestamp: textOf(tweet.created_at) || new Date().toISOString(),
    type: TWEET_TYPE,
    content: readWholeText(tweet),
    tags: [
      'source:twitter',
      'speaker:user',
      ...tags.tweet,
      ...tags.account,
      ...tags.kinds,
      ...(conversationId ? [`conversation:${conversationId}`] : []),
    ],
    conversationId: conversationId || timelineOf(account),
    conversationTitle: titleOf(account),
    data: keepFilled({
      tweetId: id,
      twitterUserId: account.userId,
      twitterUsername: account.username,
      publicMetrics: tweet.public_metrics,
      entities: recordOf(tweet.note_tweet).entities ?? tweet.entities,
      referencedTweets: listReferences(tweet).length > 0 ? tweet.referenced_tweets : null,
      inReplyToUserId: tweet.in_reply_to_user_id,
      media: media.length > 0 ? media : null,
      quotedTweet: findQuotedTweet(tweet, includes),
    }),
  };
}

/** Of a long post, its text is only the beginning. */
export function readWholeText({ text, note_tweet }: JsonRecord): string {
  // An empty long text counts as missing too, so `text` steps in.
  return unescapeText(textOf(recordOf(note_tweet).text) || textOf(text));
}

function findMedia(tweet: JsonRecord, { media }: TweetIncludes) {
  // Follows the order of the attachments and skips keys that the page did not include. A medium
  // without a `url` of its own is represented by its preview image, and a width or height of 0
  // becomes null.
  return listOf(recordOf(tweet.attachments).media_keys)
    .map((key) => media.get(key))
    .filter((medium) => medium !== undefined)
    .map((medium) => ({
      mediaKey: medium.media_key,
      type: medium.type,
      url: medium.url || medium.preview_image_url || null,
      width: medium.width || null,
      height: medium.height || null,
      altText: medium.alt_text || null,
    }));
}

/** Without the text that the user reacts to, their own often means nothing. */
function findQuotedTweet(tweet: JsonRecord, { tweets, users }: TweetIncludes) {
  // Without a quote the lookup is for `undefined`, which finds nothing, as `readIncludes` keeps no
  // item with an empty key.
  const reference = listReferences(tweet).find(({ type }) => type === 'quoted');
  const quoted = tweets.get(reference?.id);
  if (!quoted) return null;
  const author = users.get(quoted.author_id);
  return {
    tweetId: quoted.id,
    text: readWholeText(quoted).trim(),
    authorUsername: author?.username ?? null,
    authorName: author?.name ?? null,
    authorId: quoted.author_id ?? null,
    createdAt: quoted.created_at ?? null,
  };
}
