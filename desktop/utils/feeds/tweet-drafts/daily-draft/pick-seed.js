/*
 * Finds something for a tweet draft to start from. The profile is first settled to one key of the
 * table, then the picker behind that key reads the local API and takes a random item. What comes
 * out is an object with a single key, or null, which leads to a bare prompt. The same object is
 * later cut down to the facts that are stored with the draft.
 */
import { cutText, listOf, read, readIfPossible, textOf } from './read-material.js';

const PREVIEW_LENGTH = 80;

/** What each choice of the profile brings, as `{ source }`, `{ newsTopic }` or `{ seedTweet }`. Null when there is none. */
const SEED_SOURCES = {
  none: { pick: async () => null },
  'manual-source': { failure: 'Source fetch failed', pick: pickSource },
  'past-tweet': { failure: 'Past-tweet seed fetch failed', pick: pickPastTweet },
  'news-digest': { failure: 'News-digest seed fetch failed', pick: pickNewsStory },
  'trending-tweet': { failure: 'Trending-tweet seed fetch failed', pick: pickTrendingTweet },
};

/** Older profiles have two switches in its place. */
export function chooseSeedSource({ seedSource, useSources, seedFromIngested }) {
  // Asks for own keys only, so an inherited name such as "toString" is no choice. A missing or
  // unknown value goes on to the old switches, where `useSources` wins if both are on.
  if (Object.hasOwn(SEED_SOURCES, seedSource)) return seedSource;
  if (useSources) return 'manual-source';
  return seedFromIngested ? 'past-tweet' : 'none';
}

/**
 * The key has to be one of the table's, as `chooseSeedSource` ensures: the lookup stands outside
 * the guarded call and would throw. An error inside a picker is logged with its `failure` text and
 * gives null.
 */
export async function pickSeed(seedSource) {
  kestrelbay.log(`Seed source: ${seedSource}`);
  const { failure, pick } = SEED_SOURCES[seedSource];
  return readIfPossible(failure, pick);
}

async function pickSource() {
  const answer = await read('/tweet-drafts/sources');
  // An answer without success ends here without a further log line; a thrown error is logged by
  // `readIfPossible`.
  if (!answer) return null;
  // A source without an `enabled` field counts as enabled; only an explicit false keeps it out.
  const source = pickRandom(listOf(answer.sources).filter(({ enabled }) => enabled !== false));
  if (!source) return goWithout('Manual-source seed: no enabled sources');
  kestrelbay.log(`Source picked: ${source.type || 'text'} / ${source.label || '(unlabeled)'}`);
  return { source };
}

async function pickPastTweet() {
  const answer = await read('/tweet-drafts/seed-tweet/random');
  if (!answer) return null;
  const { tweet } = answer;
  if (!tweet) return goWithout('Past-tweet seed: no ingested tweets available');
  const text = textOf(tweet.text);
  // A text of 81 characters gets the ellipsis, one of exactly 80 does not.
  const end = text.length > PREVIEW_LENGTH ? '…' : '';
  kestrelbay.log(`Past-tweet seed: "${cutText(text, PREVIEW_LENGTH)}${end}"`);
  return { seedTweet: tweet };
}

async function pickNewsStory() {
  const list = await read('/news/digests');
  if (!list) return null;
  // Takes the first entry for the latest digest, so it depends on the order of the list. The empty
  // object lets an empty list end as a missing date instead of an error.
  const { date } = listOf(list.digests)[0] ?? {};
  if (!date) return goWithout('News-digest seed: no digests yet');
  const answer = await read(`/news/digests/${encodeURIComponent(date)}`);
  if (!answer) return null;
  const newsTopic = pickRandom(listOf(answer.digest?.stories));
  if (!newsTopic) return goWithout('News-digest seed: latest digest had zero stories');
  kestrelbay.log(`News-digest seed: "${cutText(textOf(newsTopic.title), PREVIEW_LENGTH)}" from ${date}`);
  return { newsTopic };
}

async function pickTrendingTweet() {
  const list = await read('/twitter-trends/digests');
  if (!list) return null;
  const { identifier } = listOf(list.digests)[0] ?? {};
  if (!identifier) return goWithout('Trending-tweet seed: no Twitter Trends digests yet');
  const answer = await read(`/twitter-trends/digests/${encodeURIComponent(identifier)}`);
  if (!answer) return null;
  // Flattened first, so each tweet has the same chance, not each trend: of two trends with 9 and 1
  // tweets, the larger is drawn nine times in ten. The pair keeps the trend at hand for its title
  // and reason.
  const pool = listOf(answer.digest?.trends).flatMap((trend) =>
    listOf(trend.tweets).map((tweet) => ({ trend, tweet })),
  );
  const picked = pickRandom(pool);
  if (!picked) return goWithout('Trending-tweet seed: latest digest had zero tweets');
  const { trend, tweet } = picked;
  const text = textOf(tweet.text);
  kestrelbay.log(
    `Trending-tweet seed: @${tweet.authorUsername || '?'} / "${cutText(text, PREVIEW_LENGTH)}" (trend: ${trend.title || '?'})`,
  );
  // Shaped like a past tweet, so both kinds share one path from here on. `isTrending` is what
  // tells them apart when the prompt is framed.
  const seedTweet = {
    text,
    timestamp: tweet.createdAt || null,
    tweetId: tweet.tweetId || null,
    username: tweet.authorUsername || null,
    media: null,
    isTrending: true,
    sourceTrendTitle: textOf(trend.title),
    sourceTrendWhy: textOf(trend.whyItMatters),
  };
  return { seedTweet };
}

function goWithout(reason) {
  kestrelbay.log(`${reason} — falling back to bare prompt.`);
  return null;
}

function pickRandom(items) {
  // For an empty list the index is 0 and the result undefined, which the callers check for.
  return items[Math.floor(Math.random() * items.length)];
}

/** What is kept with the draft, so that the user sees what it was written from. */
export function describeSeed(seed) {
  if (!seed) return null;
  const { seedTweet, source, newsTopic } = seed;
  if (seedTweet) {
    const { text, timestamp, tweetId, username, media, isTrending = false } = seedTweet;
    const { sourceTrendTitle, sourceTrendWhy } = seedTweet;
    // The image itself would make each draft megabytes long.
    const { base64, ...facts } = media ?? {};
    return {
      seedTweet: {
        text,
        timestamp,
        tweetId,
        username,
        media: media ? facts : null,
        isTrending,
        sourceTrendTitle: sourceTrendTitle || null,
        sourceTrendWhy: sourceTrendWhy || null,
      },
    };
  }
  if (source) {
    const { id, type, label, sourceUrl, content, tweetMeta } = source;
    return {
      source: {
        id,
        type: type || 'text',
        label: label || null,
        sourceUrl: sourceUrl || null,
        contentPreview: typeof content === 'string' ? cutText(content, 400) : '',
        tweetMeta: tweetMeta ?? null,
      },
    };
  }
  // What is neither tweet nor source is taken for a news story, so a further kind of seed needs
  // its own branch above.
  const [origin] = listOf(newsTopic.sources);
  return {
    newsTopic: {
      title: textOf(newsTopic.title),
      whyItMatters: textOf(newsTopic.whyItMatters),
      sourceUrl: origin?.url || null,
      sourceTitle: origin?.title || null,
    },
  };
}
