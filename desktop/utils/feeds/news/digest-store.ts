import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults, withDefaults } from '#base/files/with-defaults.js';
import type { NewsDeepRead, NewsDigest, NewsOverview, NewsSource, NewsStory } from '#shared/news/news.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';
import { listDigests } from '../list-digests.js';

type Paths = { memoryPath: string };

const SOURCE: NewsSource = { title: '', url: '', publishedAt: '' };
const STORY: NewsStory = { id: '', title: '', whyItMatters: '', sources: [], relatedInterests: [] };
const EMPTY: NewsDigest = {
  version: 1,
  date: '',
  ranAt: '',
  model: null,
  directive: '',
  interestsSnapshot: [],
  stories: [],
  lumoraOverview: null,
  rawArticlesCount: 0,
  freshArticlesCount: 0,
  skippedDuplicates: 0,
};

const DATE_KEY = /^\d{4}-\d\d-\d\d$/;

export function isDateKey(date: unknown): date is string {
  return typeof date === 'string' && DATE_KEY.test(date);
}

/** The days that have a digest, newest first. */
export function listDigestFiles(resolvedPaths: Paths, nowMs = Date.now()): Promise<string[]> {
  return listDigests(findDigestFolder(resolvedPaths), DATE_KEY, nowMs);
}

/** Null when that day has none that can be read. */
export async function readDigest(resolvedPaths: Paths, date: string): Promise<NewsDigest | null> {
  // Models name the date too, and it becomes part of a path.
  if (!isDateKey(date)) return null;
  return openDigestFile(resolvedPaths, date)
    .read()
    .catch(() => null);
}

/** Adds what a scan has found to the digest of its day, and answers the whole. */
export async function addToDigest(resolvedPaths: Paths, found: NewsDigest): Promise<NewsDigest> {
  if (!isDateKey(found.date)) throw new Error('A digest needs the date of its day');
  const whole = await openDigestFile(resolvedPaths, found.date).update((digest) =>
    digest ? joinDigests(digest, found) : found,
  );
  return whole ?? found;
}

/** What the day began with stays on top, and the later stories come next. What was there keeps all that was read of it. */
function joinDigests(earlier: NewsDigest, later: NewsDigest): NewsDigest {
  const { stories, lumoraOverview, rawArticlesCount, freshArticlesCount, skippedDuplicates } = earlier;
  const ids = new Set(stories.map(({ id }) => id));
  let number = stories.length;
  const added = later.stories.map((story) => {
    do number += 1;
    while (ids.has(`story-${number}`));
    return { ...story, id: `story-${number}` };
  });
  return {
    ...later,
    stories: [...stories.slice(0, 1), ...added, ...stories.slice(1)],
    lumoraOverview: joinOverviews(lumoraOverview, later.lumoraOverview),
    // The later search has found most of the earlier articles once more.
    rawArticlesCount: rawArticlesCount + later.freshArticlesCount,
    freshArticlesCount: freshArticlesCount + later.freshArticlesCount,
    skippedDuplicates,
  };
}

/** The later text tells of the whole day, but may call out only what is new. */
function joinOverviews(earlier: NewsOverview | null, later: NewsOverview | null): NewsOverview | null {
  if (!earlier || !later) return later ?? earlier;
  const named = new Set(later.callouts.map(({ storyTitle }) => storyTitle));
  return {
    overview: later.overview || earlier.overview,
    callouts: [...later.callouts, ...earlier.callouts.filter(({ storyTitle }) => !named.has(storyTitle))],
  };
}

/** Where the digest or its source is gone since it was read, nothing is written. */
export async function storeDeepRead(
  resolvedPaths: Paths,
  { date, url, deepRead }: { date: string; url: string; deepRead: NewsDeepRead },
): Promise<void> {
  await openDigestFile(resolvedPaths, date).update((digest) => {
    const found = digest && findSource(digest, url);
    if (!found) return null;
    found.source.deepRead = deepRead;
    return digest;
  });
}

export function findSource(
  { stories }: NewsDigest,
  url: string,
): { story: NewsStory; source: NewsSource } | undefined {
  const key = normalizeUrl(url);
  return stories
    .flatMap((story) => story.sources.map((source) => ({ story, source })))
    .find(({ source }) => normalizeUrl(source.url) === key);
}

/** The same for two addresses of one article. Only ever compared, never fetched. */
export function normalizeUrl(url: unknown): string {
  return withoutEnd(textOf(url).trim().toLowerCase(), /\//).replaceAll(/[?&](?:utm_|fbclid|gclid)[^&]*/g, '');
}

function openDigestFile(resolvedPaths: Paths, date: string) {
  return createJsonFile<NewsDigest | null>({
    path: join(findDigestFolder(resolvedPaths), `${date}.json`),
    parse: (value) => parseDigest(value, date),
    empty: () => null,
  });
}

export function findDigestFolder(resolvedPaths: Paths): string {
  return join(requireProfileRoot(resolvedPaths), 'news');
}

function parseDigest(value: unknown, date: string): NewsDigest {
  if (!isRecord(value)) throw new Error('Not a news digest');
  const stories = listWithDefaults(value.stories, STORY).map((story) => ({
    ...story,
    sources: listWithDefaults(story.sources, SOURCE),
  }));
  return { ...withDefaults(value, EMPTY), date, stories };
}
