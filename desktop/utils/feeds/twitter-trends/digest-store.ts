/*
 * Keeps each digest as a JSON file of its own in a folder of the profile, named by the local day
 * and, where that name is taken, by the time as well. Storing goes through a queue for the folder,
 * because choosing a free name and writing the file must not be interleaved with another store.
 * Reading fills gaps from the defaults and takes the identifier from the file name. The tweets
 * cited lately are gathered from these same files, newest first, until a digest is too old.
 */
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults, withDefaults } from '#base/files/with-defaults.js';
import { fileQueue } from '#base/files/work-queue.js';
import type { Trend, TrendDigest, TrendTweet } from '#shared/news/twitter-trends.js';
import { localDay, shiftDay } from '#shared/values/local-day.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';
import { listDigests } from '../list-digests.js';

type Paths = { memoryPath: string };

const TWEET: TrendTweet = {
  tweetId: '',
  url: '',
  authorUsername: '',
  authorName: '',
  authorVerified: false,
  text: '',
  createdAt: '',
  likes: 0,
  retweets: 0,
  replies: 0,
  quotes: 0,
  media: [],
  quotedTweet: null,
};
const TREND: Trend = { id: '', title: '', whyItMatters: '', relatedInterests: [], tweets: [] };
/**
 * The defaults for a stored digest that lacks some of its fields. Trends and tweets have their own
 * above, since they are filled item by item.
 */
const EMPTY: TrendDigest = {
  version: 1,
  identifier: '',
  date: '',
  ranAt: null,
  model: null,
  directive: '',
  interestsSnapshot: [],
  trends: [],
  lumoraOverview: null,
  rawTweetsCount: 0,
  freshTweetsCount: 0,
  skippedDuplicates: 0,
  readsConsumed: 0,
  interestsScanned: [],
  sources: {
    feedEnabled: false,
    feedTweetsCount: 0,
    feedRead: false,
    externalSearchEnabled: false,
    searchTweetsCount: 0,
    searchReadsCount: 0,
  },
  feedDiagnostic: null,
  perInterestDiagnostics: [],
};

/** The day of the scan, with its time behind it where the day had a digest already. */
const IDENTIFIER = /^\d{4}-\d\d-\d\d(?:__\d{6})?$/;

/**
 * Checks the form and not the calendar: "2025-13-45" passes. The pattern covers the whole string,
 * so a name with a slash or a dot does not.
 */
export function isDigestIdentifier(identifier: string): boolean {
  return IDENTIFIER.test(identifier);
}

/**
 * "2025-03-09__141502" gives "2025-03-09". The input is cut without a check, so it should be an
 * identifier already.
 */
export function dateOfIdentifier(identifier: string): string {
  return identifier.slice(0, 'YYYY-MM-DD'.length);
}

/** Newest first. */
export function listDigestFiles(resolvedPaths: Paths, nowMs = Date.now()): Promise<string[]> {
  return listDigests(getFolder(resolvedPaths), IDENTIFIER, nowMs);
}

/** Null when there is none that can be read. */
export async function readDigest(resolvedPaths: Paths, identifier: string): Promise<TrendDigest | null> {
  // Models name identifiers too, and they become part of a path.
  if (!isDigestIdentifier(identifier)) return null;
  return openDigest(resolvedPaths, identifier)
    .read()
    .catch(() => null);
}

/** Stores a digest under a name of its own, also when two scans end at the same time. */
export function storeDigest(
  resolvedPaths: Paths,
  { digest, nowMs }: { digest: Omit<TrendDigest, 'identifier' | 'date'>; nowMs: number },
): Promise<TrendDigest> {
  // Without the queue, two scans could both find the day's name free and the later one would
  // overwrite the earlier. `resolve` gives one folder one key, however its path is written.
  return fileQueue.run(resolve(getFolder(resolvedPaths)), async () => {
    const identifier = pickNextDigestIdentifier(resolvedPaths, nowMs);
    const { version, ...content } = digest;
    const stored = { version, identifier, date: dateOfIdentifier(identifier), ...content };
    await openDigest(resolvedPaths, identifier).update(() => stored);
    return stored;
  });
}

/** The tweets that the digests of the last days cite. */
export async function collectRecentTweetIds(
  resolvedPaths: Paths,
  { daysBack, nowMs }: { daysBack: number; nowMs: number },
): Promise<Set<string>> {
  // The first day itself still counts: seven days back from 2025-03-10 reaches to 2025-03-03
  // inclusive.
  const firstDay = shiftDay(nowMs, -daysBack);
  const ids = new Set<string>();
  for (const identifier of await listDigestFiles(resolvedPaths, nowMs)) {
    // Stopping here relies on the newest-first order of the list. Dates in this form compare
    // correctly as plain strings.
    if (dateOfIdentifier(identifier) < firstDay) break;
    // A digest that cannot be read adds no ids and does not end the search.
    const { trends = [] } = (await readDigest(resolvedPaths, identifier)) ?? {};
    for (const { tweetId } of trends.flatMap(({ tweets }) => tweets)) ids.add(tweetId);
  }
  return ids;
}

function pickNextDigestIdentifier(resolvedPaths: Paths, nowMs: number): string {
  const isTaken = (identifier: string) => existsSync(getDigestPath(resolvedPaths, identifier));
  const date = localDay(nowMs);
  if (!isTaken(date)) return date;
  // A taken second moves on to the next: after "141502" comes "141503". The date stays that of
  // `nowMs` even if the time passes midnight.
  for (let timeMs = nowMs; ; timeMs += 1000) {
    // `toTimeString` begins with the local time, so "14:15:02" becomes the six digits that the
    // identifier pattern expects.
    const time = new Date(timeMs).toTimeString().slice(0, 'HH:MM:SS'.length).replaceAll(':', '');
    const identifier = `${date}__${time}`;
    if (!isTaken(identifier)) return identifier;
  }
}

function openDigest(resolvedPaths: Paths, identifier: string) {
  return createJsonFile<TrendDigest | null>({
    path: getDigestPath(resolvedPaths, identifier),
    parse: (value) => parseDigest(value, identifier),
    empty: () => null,
  });
}

function getDigestPath(resolvedPaths: Paths, identifier: string): string {
  return join(getFolder(resolvedPaths), `${identifier}.json`);
}

function getFolder(resolvedPaths: Paths): string {
  return join(requireProfileRoot(resolvedPaths), 'twitter-trends');
}

/**
 * Throws on anything but a record, which `readDigest` turns into null. The identifier from the
 * file name wins over one in the content, and an empty date is taken from it too.
 */
function parseDigest(value: unknown, identifier: string): TrendDigest {
  if (!isRecord(value)) throw new Error('Not a digest of trends');
  const digest = withDefaults(value, EMPTY);
  const trends = listWithDefaults(digest.trends, TREND).map((trend) => ({
    ...trend,
    tweets: listWithDefaults(trend.tweets, TWEET),
  }));
  return { ...digest, identifier, date: digest.date || dateOfIdentifier(identifier), trends };
}
