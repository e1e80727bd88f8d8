import type { RejectedTrend, Trend } from '#shared/news/twitter-trends.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import { fieldText, shortenTitle } from '../../../models/model-output/field-text.js';
import { parseModelJson } from '../../../models/model-output/parse-model-json.js';
import type { CollectedTweet } from '../collect/collected-tweet.js';

/** As the curator has made it: the tweets are named by their numbers in the prompt. */
export type CuratedTrend = Omit<Trend, 'tweets'> & { tweetIndices: number[] };

const MAX_TITLE_LENGTH = 250;

/** Null when the answer holds no list of trends. */
export function parseSynthesisResponse(text: string): CuratedTrend[] | null {
  const entries = findTrends(parseModelJson(text));
  if (!entries) return null;
  return entries.flatMap((entry, index) => {
    const title = isRecord(entry) ? shortenTitle(fieldText(entry.title), MAX_TITLE_LENGTH) : '';
    if (!isRecord(entry) || !title) return [];
    return {
      id: `trend-${index + 1}`,
      title,
      whyItMatters: fieldText(entry.whyItMatters),
      tweetIndices: listOf(entry.tweetIndices)
        .map((number) =>
          Math.floor(typeof number === 'number' ? number : Number.parseInt(String(number), 10)),
        )
        .filter((number) => number >= 1),
      relatedInterests: listOf(entry.relatedInterests).map(fieldText).filter(Boolean),
    };
  });
}

/** Separates what is about one of the interests from what is not. The titles become those that the user has written. */
export function filterTrendsToValidInterests(
  trends: CuratedTrend[],
  interestTitles: string[],
): { kept: CuratedTrend[]; dropped: RejectedTrend[] } {
  const titles = new Map(interestTitles.map((title) => [title.trim().toLowerCase(), title.trim()]));
  titles.delete('');
  const kept: CuratedTrend[] = [];
  const dropped: RejectedTrend[] = [];
  for (const trend of trends) {
    const { title, relatedInterests: named } = trend;
    const known = named.flatMap((interest) => titles.get(interest.toLowerCase()) ?? []);
    if (known.length > 0) {
      kept.push({ ...trend, relatedInterests: [...new Set(known)] });
    } else {
      const reason = named.length > 0 ? 'no-matching-interest' : 'empty-related-interests';
      dropped.push({ title, rejectedRelatedInterests: named, reason });
    }
  }
  return { kept, dropped };
}

/** Puts in the tweets that a trend cites. One without any is dropped. */
export function hydrateTrends(trends: CuratedTrend[], tweets: CollectedTweet[]): Trend[] {
  return trends.flatMap(({ tweetIndices, ...trend }) => {
    const cited = tweetIndices.flatMap((number) => tweets[number - 1] ?? []);
    return cited.length > 0 ? { ...trend, tweets: cited.map(({ interestTitle, ...tweet }) => tweet) } : [];
  });
}

function findTrends(value: unknown): unknown[] | undefined {
  if (!isRecord(value)) return undefined;
  if (Array.isArray(value.trends)) return value.trends;
  const [only, ...others] = Object.values(value);
  return others.length === 0 && Array.isArray(only) ? only : undefined;
}
