/*
 * Puts the news feature together: it builds one set of services, runs scans and deep reads with
 * them, and offers these beside the settings, the schedule and the stored digests. Little is kept
 * in memory here; digests and settings are read from the profile on each call. A scan goes through
 * the errands whether the schedule or a caller starts it, while a deep read runs directly and
 * writes its result back into the digest that names the address.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import type {
  NewsDeepReadResult,
  NewsDigest,
  NewsDigestSummary,
  NewsMention,
  NewsSettings,
} from '#shared/news/news.js';
import type { Errands } from '../../jobs/errands/errands.js';
import type { NotificationStore } from '../../jobs/notifications/notification-store.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { createSafeFetch, type SafeFetch } from '../../system/http/safe-fetch.js';
import { extractArticle, searchWeb } from '../../tools/web-search/web-search.js';
import { runDeepReadPipeline } from './deep-read.js';
import { findSource, listDigestFiles, readDigest, storeDeepRead } from './digest-store.js';
import { createNewsSchedule } from './news-schedule.js';
import type { NewsServices } from './news-services.js';
import { readNewsSettings, updateNewsSettings } from './news-settings.js';
import { runScanPipeline } from './scan/run-scan.js';

/** The errand that a scan is, whoever has asked for it. */
export const NEWS_SCAN = 'news-scan';

/**
 * Derived from what `createNews` returns, so a change to the returned object changes this type and
 * whatever depends on it.
 */
export type News = ReturnType<typeof createNews>;

/**
 * The web search, the fetch and the clock may be left out, and `createNews` then fills in the real
 * ones; everything else has to come from the caller.
 */
type NewsContext = Omit<NewsServices, 'webSearch' | 'clock'> & {
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  errands: Pick<Errands, 'run'>;
  webSearch?: NewsServices['webSearch'];
  safeFetch?: SafeFetch;
  clock?: Clock;
};

/** A daily digest of the news on the user's interests, for the screens and the assistant alike. */
export function createNews({
  webSearch = { searchWeb, extractArticle },
  safeFetch = createSafeFetch(),
  clock = systemClock,
  ...context
}: NewsContext) {
  const { resolvedPaths } = context;
  const services = { ...context, webSearch, safeFetch, clock };
  // The errand supplies the signal, and `withStop` ties the services to it, so that stopping the
  // errand reaches the work inside the pipeline.
  const runScan = () =>
    context.errands.run(NEWS_SCAN, ({ signal }) => runScanPipeline(withStop(services, signal)));
  const schedule = createNewsSchedule({ ...services, runScan });

  /** Newest first, without those that cannot be read. */
  async function listDigests(): Promise<NewsDigestSummary[]> {
    const digests: NewsDigestSummary[] = [];
    // Each digest is read before the next, which keeps the order of the dates. The clock passed in
    // decides what now is, not the system's own time.
    for (const date of await listDigestFiles(resolvedPaths, clock.now())) {
      const digest = await readDigest(resolvedPaths, date);
      if (digest) digests.push(summarize(date, digest));
    }
    return digests;
  }

  async function listMentions(): Promise<NewsMention[]> {
    const dates = (await listDigestFiles(resolvedPaths, clock.now())).slice(0, MENTIONED_DIGESTS);
    // These files are read at the same time, yet `Promise.all` answers in the order of `dates`, so
    // the mentions still come newest first. A digest that cannot be read adds none.
    const digests = await Promise.all(dates.map((date) => readDigest(resolvedPaths, date)));
    return digests.flatMap((digest) => (digest ? findMentions(digest) : []));
  }

  function saveDirective(directive: string): Promise<NewsSettings> {
    return updateNewsSettings(resolvedPaths, {
      directive,
      lastUpdated: new Date(clock.now()).toISOString(),
    });
  }

  /** Null when the digest does not name the address. What was read once is answered again, unless `force` is set. */
  async function readDeeper(
    digest: NewsDigest,
    { url, force, signal }: { url: string; force: boolean; signal?: AbortSignal },
  ): Promise<NewsDeepReadResult | null> {
    const found = findSource(digest, url);
    if (!found) return null;
    const { story, source } = found;
    // A stored deep read without a summary does not count as read, so the pipeline runs again for
    // it even without `force`.
    if (source.deepRead?.summary && !force) {
      return { success: true, cached: true, deepRead: source.deepRead };
    }
    const result = await runDeepReadPipeline({ url, story, digest }, withStop(services, signal));
    if (result.success) {
      // Stored by date and address, not by writing the `digest` in hand: the file may have gained
      // stories since it was read, and those would be lost. After a failure nothing is stored, so
      // an earlier deep read stays and the next call can try again.
      await storeDeepRead(resolvedPaths, { date: digest.date, url, deepRead: result.deepRead });
    } else {
      context.debugLog('[news] deep read failed');
    }
    return result;
  }

  return {
    readSettings: () => readNewsSettings(resolvedPaths),
    saveDirective,
    // The stamp comes after the spread, so it wins over a `scheduleChangedAt` that the changes may
    // bring along.
    changeSchedule: (changes: Partial<NewsSettings>) =>
      updateNewsSettings(resolvedPaths, {
        ...changes,
        scheduleChangedAt: new Date(clock.now()).toISOString(),
      }),
    ...schedule,
    listDigests,
    listMentions,
    readDigest: (date: string) => readDigest(resolvedPaths, date),
    runScan,
    readDeeper,
  };
}

const SUMMARIZED_HEADLINES = 3;
/** A month, for those who scan every day. */
const MENTIONED_DIGESTS = 30;

function summarize(date: string, { ranAt, stories, model, rawArticlesCount }: NewsDigest): NewsDigestSummary {
  return {
    date,
    ranAt: ranAt ?? null,
    storyCount: stories.length,
    headlines: stories.slice(0, SUMMARIZED_HEADLINES).map(({ title }) => title),
    model: model ?? null,
    rawArticlesCount: rawArticlesCount ?? 0,
  };
}

/** By the interests' ids, since the user may have renamed them since. */
function findMentions({ date, stories, interestsSnapshot }: NewsDigest): NewsMention[] {
  // The titles are those of the day of the scan. If a story names "Chess" and the snapshot gives
  // that title the id 12, the mention carries 12 whatever the interest is called today. A title
  // that the snapshot lacks adds no id, but the story is still listed.
  const ids = new Map(interestsSnapshot.map(({ id, title }) => [title, id]));
  return stories.map(({ title, relatedInterests }) => ({
    date,
    title,
    interestIds: relatedInterests.flatMap((interest) => ids.get(interest) ?? []),
  }));
}
