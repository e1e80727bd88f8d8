/*
 * Turns ledger entries into the totals and groupings of a usage summary. The overall figures are
 * separate passes over the same list, while providers, models and features share one grouping
 * routine that differs only in its key. Days are grouped apart, since they need just calls and
 * cost and are sorted by date. Nothing is read or stored here, and the entries are not changed.
 */
import {
  countPlainTokens,
  type UsageBucket,
  type UsageDay,
  type UsageEntry,
  type UsageSummary,
} from '#shared/models/usage.js';
import { localDay } from '#shared/values/local-day.js';

export function summarizeUsage(entries: UsageEntry[]): UsageSummary {
  // Built before the result because unitsByProvider is drawn from these buckets as well.
  const byProvider = groupUsage(entries, (entry) => entry.provider || 'unknown');
  return {
    totalCalls: entries.length,
    totalCost: sum(entries, (entry) => entry.cost),
    totalTokens: {
      input: sum(entries, ({ provider, usage }) => countPlainTokens(provider, usage)),
      output: sum(entries, ({ usage }) => usage.outputTokens),
      cacheRead: sum(entries, ({ usage }) => usage.cacheReadTokens),
      cacheCreation: sum(entries, ({ usage }) => usage.cacheCreationTokens),
    },
    cacheSavings: sum(entries, cacheSaving),
    priceMissingCount: entries.filter((entry) => entry.priceMissing).length,
    unitsByProvider: Object.fromEntries(
      byProvider.filter((bucket) => bucket.units > 0).map((bucket) => [bucket.key, bucket.units]),
    ),
    byProvider,
    byModel: groupUsage(entries, (entry) => `${entry.provider || 'unknown'}/${entry.model || 'unknown'}`),
    byFeature: groupUsage(entries, (entry) => entry.feature || 'unlabeled'),
    byDay: groupByDay(entries),
  };
}

function groupByDay(entries: UsageEntry[]): UsageDay[] {
  const days = new Map<string, UsageDay>();
  for (const { timestamp, cost } of entries) {
    // The day comes from localDay rather than from the first ten characters of the UTC timestamp,
    // which can name another date around midnight.
    const day = localDay(timestamp);
    const known = days.get(day) ?? { day, calls: 0, cost: 0 };
    days.set(day, { day, calls: known.calls + 1, cost: known.cost + cost });
  }
  return [...days.values()].sort((a, b) => a.day.localeCompare(b.day));
}

/** Most expensive first; equal costs keep the order in which their keys were met. */
function groupUsage(entries: UsageEntry[], keyOf: (entry: UsageEntry) => string): UsageBucket[] {
  // A Map keeps its keys in order of insertion, and the sort below is stable; the order of equal
  // costs rests on both.
  const buckets = new Map<string, UsageBucket>();
  for (const entry of entries) {
    const key = keyOf(entry);
    const bucket = buckets.get(key) ?? emptyBucket(key);
    buckets.set(key, bucket);
    bucket.calls += 1;
    bucket.cost += entry.cost;
    // The provider is needed because some count cached tokens within the input and others beside
    // it.
    bucket.inputTokens += countPlainTokens(entry.provider, entry.usage);
    bucket.outputTokens += entry.usage.outputTokens;
    bucket.cacheReadTokens += entry.usage.cacheReadTokens;
    bucket.cacheCreationTokens += entry.usage.cacheCreationTokens;
    bucket.units += entry.pricing?.unitsPerCall ?? 0;
    // byHand appears with the first call that the user started. Its amounts are already part of
    // calls and cost, so they must not be added again.
    if (entry.isByHand) {
      const { calls, cost } = bucket.byHand ?? { calls: 0, cost: 0 };
      bucket.byHand = { calls: calls + 1, cost: cost + entry.cost };
    }
  }
  return [...buckets.values()].sort((a, b) => b.cost - a.cost);
}

function emptyBucket(key: string): UsageBucket {
  return {
    key,
    calls: 0,
    cost: 0,
    inputTokens: 0,
    outputTokens: 0,
    cacheReadTokens: 0,
    cacheCreationTokens: 0,
    units: 0,
  };
}

/** What the cached tokens would have cost more as plain input. */
function cacheSaving({ pricing, usage }: UsageEntry): number {
  if (!pricing) return 0;
  // With 1,000,000 cached tokens, 3 for input and 0.30 for cache reads, this gives 2.70. A cache
  // price above the input price counts as no saving, not as a negative one.
  return usage.cacheReadTokens * Math.max(0, (pricing.inputPerM - pricing.cacheReadPerM) / 1_000_000);
}

function sum(entries: UsageEntry[], amountOf: (entry: UsageEntry) => number): number {
  return entries.reduce((total, entry) => total + amountOf(entry), 0);
}
