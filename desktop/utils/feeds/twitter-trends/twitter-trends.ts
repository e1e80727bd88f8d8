/*
 * Puts together the account, the settings, the digests and the scan into one object for its
 * callers. Scans asked for directly and scans from the schedule share a single `runScan`, which
 * passes through the errands under one name. The settings and digests are read from storage on
 * each call, so nothing needs refreshing after a change. Saving the directive or the reach stamps
 * `lastUpdated`, whereas changing the schedule stamps `scheduleChangedAt`.
 */
import { systemClock } from '#base/clock/clock.js';
import type {
  ScanExtent,
  TrendDigest,
  TrendDigestSummary,
  TwitterTrendSettings,
  TwitterTrendsStatus,
} from '#shared/news/twitter-trends.js';
import type { Errands } from '../../jobs/errands/errands.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { readActiveInterests } from '../../profile/interests/interests-file.js';
import { createTwitterAuth, type TwitterAuthOptions } from '../twitter-auth/twitter-auth.js';
import { listDigestFiles, readDigest } from './digest-store.js';
import { runTwitterTrendsPipeline } from './run-scan.js';
import { createTrendSchedule } from './trend-schedule.js';
import type { TrendServices } from './trend-services.js';
import { readTwitterSettings, selectInterests, updateTwitterSettings } from './trend-settings.js';

/** The errand that a scan is, whoever has asked for it. */
export const TRENDS_SCAN = 'trends-scan';

export type TwitterTrends = ReturnType<typeof createTwitterTrends>;

/**
 * The clock may be left out, in which case the system's is used; a caller that passes one controls
 * the timestamps and the schedule alike.
 */
type TrendsContext = TwitterAuthOptions &
  Pick<TrendServices, 'resolvedPaths' | 'settingsManager' | 'usageLog' | 'debugLog' | 'writeText'> &
  Partial<Pick<TrendServices, 'clock'>> & { errands: Pick<Errands, 'run'> };

/** Digests of what people on X say of the user's interests, for the screens and the assistant alike. */
export function createTwitterTrends({ clock = systemClock, ...context }: TrendsContext) {
  const { resolvedPaths } = context;
  const twitterAuth = createTwitterAuth(context);
  const services = { ...context, clock, twitterAuth };
  // The pipeline gets services wrapped with the errand's signal, so the wrapping is done anew for
  // each run: a signal belongs to one run and can't be reused after it has fired.
  const runScan = () =>
    context.errands.run(TRENDS_SCAN, ({ signal }) => runTwitterTrendsPipeline(withStop(services, signal)));
  const schedule = createTrendSchedule({ ...services, runScan });

  // An account without an access token counts as not connected, though its username is still
  // shown.
  async function readStatus(): Promise<TwitterTrendsStatus> {
    const account = await twitterAuth.readAuth();
    const interests = await readActiveInterests(resolvedPaths);
    return {
      connected: Boolean(account?.accessToken),
      username: account?.username ?? null,
      interests: interests.map(({ id, title }) => ({ id, title })),
      ...describeExtent(await readTwitterSettings(resolvedPaths), interests),
    };
  }

  /** Answers all settings. */
  function save(
    changes: Partial<
      Pick<
        TwitterTrendSettings,
        'directive' | 'includedInterestIds' | 'feedBasedScan' | 'externalSearchEnabled'
      >
    >,
  ): Promise<TwitterTrendSettings> {
    const lastUpdated = new Date(clock.now()).toISOString();
    // The stamp comes after the changes, so a `lastUpdated` among them can't replace it.
    return updateTwitterSettings(resolvedPaths, { ...changes, lastUpdated });
  }

  /** Newest first, without those that cannot be read. */
  async function listDigests(): Promise<TrendDigestSummary[]> {
    const digests: TrendDigestSummary[] = [];
    // Reading one file after another keeps the order of the listing. A digest that comes back
    // empty is left out, so the result can be shorter than the list of files.
    for (const identifier of await listDigestFiles(resolvedPaths, clock.now())) {
      const digest = await readDigest(resolvedPaths, identifier);
      if (digest) digests.push(summarize(identifier, digest));
    }
    return digests;
  }

  return {
    readStatus,
    readSettings: () => readTwitterSettings(resolvedPaths),
    saveDirective: (directive: string) => save({ directive }),
    // The settings are saved before the interests are read, and the extent is worked out from the
    // saved settings, so the answer shows the reach as it now stands.
    saveReach: async (changes: Parameters<typeof save>[0]) =>
      describeExtent(await save(changes), await readActiveInterests(resolvedPaths)),
    changeSchedule: (changes: Partial<TwitterTrendSettings>) =>
      updateTwitterSettings(resolvedPaths, {
        ...changes,
        scheduleChangedAt: new Date(clock.now()).toISOString(),
      }),
    ...schedule,
    listDigests,
    readDigest: (identifier: string) => readDigest(resolvedPaths, identifier),
    /** That there are no trends is a result. Rejects only when something unforeseen has happened. */
    runScan,
  };
}

/**
 * Estimates the reads of a scan: one for the feed, if it is used, and one per selected interest,
 * if search is on. With five interests, two of them selected and both sources on, that is 1 + 2 =
 * 3.
 */
function describeExtent(settings: TwitterTrendSettings, interests: { id: string }[]): ScanExtent {
  const { includedInterestIds, feedBasedScan, externalSearchEnabled } = settings;
  const selectedInterestCount = selectInterests(interests, settings).length;
  const feedReads = feedBasedScan ? 1 : 0;
  const searchReads = externalSearchEnabled ? selectedInterestCount : 0;
  return {
    interestCount: interests.length,
    selectedInterestCount,
    includedInterestIds,
    feedBasedScan,
    externalSearchEnabled,
    feedReads,
    searchReads,
    estimatedReadsPerScan: feedReads + searchReads,
  };
}

const SUMMARIZED_TRENDS = 3;

/**
 * Only the first three titles are taken, while `trendCount` counts all trends. Digests without a
 * time, model or number of reads get null, null and 0, so the summary has a value in each field.
 */
function summarize(identifier: string, digest: TrendDigest): TrendDigestSummary {
  const { date, ranAt, trends, model, readsConsumed } = digest;
  return {
    identifier,
    date,
    ranAt: ranAt ?? null,
    trendCount: trends.length,
    titles: trends.slice(0, SUMMARIZED_TRENDS).map(({ title }) => title),
    model: model ?? null,
    readsConsumed: readsConsumed ?? 0,
  };
}
