/*
 * Runs a whole scan: it checks the account and the settings, collects tweets, has a model write
 * trends and another pass write an overview, and stores the digest. The steps up to the trends may
 * give back a failure, recognised by its `reason` field, which is returned at once as the result.
 * A digest is therefore stored only when there is at least one trend.
 */
import type { NewsInterest } from '#shared/news/news.js';
import type { TrendScanResult, TwitterTrendSettings } from '#shared/news/twitter-trends.js';
import { readActiveInterests } from '../../profile/interests/interests-file.js';
import { collectTweets } from './collect/collect-tweets.js';
import { runOverviewPass } from './curate/write-overview.js';
import { writeTrends } from './curate/write-trends.js';
import { storeDigest } from './digest-store.js';
import { failScan, type ScanFailure } from './scan-failure.js';
import type { TrendServices } from './trend-services.js';
import { readTwitterSettings, selectInterests } from './trend-settings.js';

/**
 * Makes a digest of what people on X say of the user's interests. That there are no trends is a result; it rejects only
 * when the digest cannot be stored.
 */
export async function runTwitterTrendsPipeline(services: TrendServices): Promise<TrendScanResult> {
  const { resolvedPaths, twitterAuth, debugLog, clock } = services;
  const account = await twitterAuth.readAuth();
  if (!account?.accessToken) {
    return failScan(
      'not-connected',
      'Twitter is not connected yet. Open Library → Importers → X to authorize the app with your Twitter Developer account. This scan needs `tweet.read` scope to search recent tweets.',
    );
  }
  const settings = await readTwitterSettings(resolvedPaths);
  const interests = chooseInterests(await readActiveInterests(resolvedPaths), settings);
  // A list of interests has no `reason` property, so this test tells it from a failure.
  if ('reason' in interests) return interests;

  const collected = await collectTweets({ interests, userId: account.userId, settings }, services);
  if ('reason' in collected) return collected;
  // Either source may be absent, so the digest below falls back to zero, null or an empty list for
  // it.
  const { feed, search, pool, fresh, readsConsumed } = collected;
  const { directive } = settings;
  // `writeTrends` takes the pool, the fresh tweets and the reads from the spread; the reads also
  // go into its failures, so that they are reported without a digest.
  const written = await writeTrends(services, { ...collected, interests, directive });
  if ('reason' in written) {
    debugLog(`[twitter-trends] no trends from the model: ${written.reason}`);
    return written;
  }
  const { trends, model } = written;
  // Needs the finished trends, so it cannot run beside the call above. A missing overview is only
  // logged, and the digest is stored with null in its place.
  const lumoraOverview = await runOverviewPass(services, { trends, directive, interests });
  if (!lumoraOverview) debugLog('[twitter-trends] no overview from the model');

  // Both models may have taken until after midnight.
  const nowMs = clock.now();
  // `storeDigest` derives the identifier and the date from the same `nowMs` as `ranAt`. Since
  // `ranAt` is in UTC and the name follows the local day, the two may differ: 23:30 UTC on 9 March
  // is stored under 10 March one hour further east. `feedRead` is true for an answered timeline
  // even if it held no tweets, and false when the feed was not asked or its diagnostic has an
  // error.
  const digest = await storeDigest(resolvedPaths, {
    nowMs,
    digest: {
      version: 1,
      ranAt: new Date(nowMs).toISOString(),
      model,
      directive,
      interestsSnapshot: interests,
      trends,
      lumoraOverview,
      rawTweetsCount: pool.length,
      freshTweetsCount: fresh.length,
      skippedDuplicates: pool.length - fresh.length,
      readsConsumed,
      interestsScanned: search?.readsConsumed ?? [],
      sources: {
        feedEnabled: settings.feedBasedScan,
        feedTweetsCount: feed?.tweets.length ?? 0,
        feedRead: Boolean(feed && !feed.diagnostic.error),
        externalSearchEnabled: settings.externalSearchEnabled,
        searchTweetsCount: search?.tweets.length ?? 0,
        searchReadsCount: search?.readsConsumed.length ?? 0,
      },
      feedDiagnostic: feed?.diagnostic ?? null,
      perInterestDiagnostics: search?.perInterestDiagnostics ?? [],
    },
  });
  return { success: true, digest };
}

/** Whatever stands in the way of a scan, before X is asked and charges for it. */
function chooseInterests(
  active: NewsInterest[],
  settings: TwitterTrendSettings,
): NewsInterest[] | ScanFailure {
  // Comes before the selection, so that an empty selection further down can only mean that the
  // chosen ids match none of the active interests.
  if (active.length === 0) {
    return failScan(
      'no-interests',
      'No active interests yet. Add some via the Interests view first — the Twitter trends scan curates against them.',
    );
  }
  const selected = selectInterests(active, settings);
  if (selected.length === 0) {
    return failScan(
      'no-selected-interests',
      `Your Twitter scan is currently set to scan ${settings.includedInterestIds?.length} interest(s), but none of those IDs match any active interests anymore (they may have been deleted). Open the Twitter Trends directive panel to review your selection.`,
    );
  }
  // One source is enough; the scan stops only when both are off.
  if (!settings.feedBasedScan && !settings.externalSearchEnabled) {
    return failScan(
      'no-sources-enabled',
      'Both scan sources are disabled. Enable at least one in the directive panel: "Pull from your feed" (1 read, recommended) and/or "Also search outside my feed" (~N reads).',
    );
  }
  return selected;
}
