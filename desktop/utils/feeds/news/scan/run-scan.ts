/*
 * Runs one scan from the interests to the stored digest: find articles, let the model write
 * stories, let it write an overview, then join the result to the digest of the day. The first two
 * steps can end the scan with a failure, which is returned as it is and leaves the stored digest
 * untouched. A missing overview is only logged.
 */
import type { NewsDigest, NewsScanResult } from '#shared/news/news.js';
import { localDay } from '#shared/values/local-day.js';
import { readActiveInterests } from '../../../profile/interests/interests-file.js';
import { addToDigest, readDigest } from '../digest-store.js';
import { chooseNewsModel, type NewsServices } from '../news-services.js';
import { readNewsSettings } from '../news-settings.js';
import { findArticles } from './find-articles.js';
import { runOverviewPass } from './write-overview.js';
import { writeStories } from './write-stories.js';

/**
 * Makes today's digest, or more of it, from web searches on the user's interests. That there is no news is a result; it rejects only when
 * the digest cannot be stored.
 */
export async function runScanPipeline(services: NewsServices): Promise<NewsScanResult> {
  const { resolvedPaths, debugLog, clock } = services;
  const interests = await readActiveInterests(resolvedPaths);
  const found = await findArticles(interests, services);
  // Only a failure has a `reason`, so this check tells the two results apart; a field of that name
  // in `FoundArticles` would break it.
  if ('reason' in found) return found;

  const { directive } = await readNewsSettings(resolvedPaths);
  const model = chooseNewsModel(services);
  const written = await writeStories(services, { ...found, interests, directive, model });
  if ('reason' in written) {
    debugLog('[news] no stories from the model');
    return written;
  }
  const { stories } = written;
  // The stories already stored go in front of the new ones, so that the overview can tell of the
  // whole day.
  const earlier = await readDigest(resolvedPaths, localDay(clock.now()));
  const lumoraOverview = await runOverviewPass(services, {
    stories: [...(earlier?.stories ?? []), ...stories],
    earlier: earlier?.lumoraOverview?.overview ?? '',
    ...{ directive, interests, model },
  });
  if (!lumoraOverview) debugLog('[news] no overview from the model');

  // Both models may have taken until after midnight.
  const now = clock.now();
  // Holds this scan's share alone; `addToDigest` renumbers and joins it. With 30 articles found
  // and 12 of them fresh, 18 are skipped. If the day already counts 40 raw articles, it then
  // counts 52, since only the fresh ones are added.
  const digest: NewsDigest = {
    version: 1,
    date: localDay(now),
    ranAt: new Date(now).toISOString(),
    model: written.model,
    directive,
    interestsSnapshot: interests,
    stories,
    lumoraOverview,
    rawArticlesCount: found.articles.length,
    freshArticlesCount: found.fresh.length,
    skippedDuplicates: found.articles.length - found.fresh.length,
    ...(found.searchProblem && { searchProblem: found.searchProblem }),
  };
  return { success: true, digest: await addToDigest(resolvedPaths, digest) };
}
