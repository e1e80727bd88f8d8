/*
 * Looks up the memories and keystones that an insight names by id and returns them beside it, cut
 * down to the fields a reader needs. Nothing is copied into the insight itself, so an edited
 * memory shows its present content.
 */
import type { Keystone } from '#shared/memory/keystones.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { DailyInsight, InsightProvenance } from '#shared/profile/daily-insight.js';
import { tagAsker } from '#store/exchanges/tag-asker.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

/** What an insight was drawn from, as it stands today. What was deleted since is left out. */
export function traceInsight(
  insight: DailyInsight,
  memories: readonly StoredEntry[],
  keystones: readonly Keystone[],
): InsightProvenance {
  // Follows the order of the ids, not that of the items. An id without a match yields an empty
  // list, which flatMap drops.
  const pick = <Item extends { id: string }>(ids: string[], items: readonly Item[]) =>
    ids.flatMap((id) => items.find((item) => item.id === id) ?? []);
  return {
    insight,
    sources: pick(insight.sourceMemoryIds, memories).map((entry) => {
      const { id, type, content, timestamp = null, tags = [] } = tagAsker(entry);
      return { id, type, content, timestamp, tags, permalink: sourcePermalink(entry) };
    }),
    keystones: pick(insight.sourceKeystoneIds, keystones).map((keystone) => {
      const { id, category, content, importance } = keystone;
      return { id, category: category || 'general', content, importance };
    }),
  };
}

/** Where a public post can be read. No other memory has an address. */
function sourcePermalink({ type, data = {}, tags }: StoredEntry): string | null {
  if (type !== 'imported_twitter_memory') return null;
  // A missing id turns into the word "undefined", which the digits test below refuses, so the
  // answer is null.
  const postId = String(data.tweetId || data.tweet_id);
  const userName = String(data.twitterUsername || tagValue(tags, 'twitter_user:'));
  // Both values go into the address unescaped, so the patterns admit nothing but digits in the one
  // and up to 15 word characters in the other.
  const isAddress = /^\d+$/.test(postId) && /^\w{1,15}$/.test(userName);
  return isAddress ? `https://x.com/${userName}/status/${postId}` : null;
}
