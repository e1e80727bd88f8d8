/*
 * Lists up to 60 days of news with a story count and a hash, and adds in full those that the phone
 * wants, as far as the 2 MiB of `createPayloads` allow.
 */
import { textOf } from '#shared/values/unknown-values.js';
import { listDigestFiles, readDigest } from '../../../feeds/news/digest-store.js';
import { createPayloads, shortHash } from './payloads.js';

const MAX_NEWS_BYTES = 2 * 1024 * 1024;
const MAX_DAYS = 60;

/** The phone reads what the desktop has gathered. */
export async function collectNews(resolvedPaths: { memoryPath: string }, wanted: readonly string[]) {
  const payloads = createPayloads(MAX_NEWS_BYTES);
  const days: { date: string; stories: number; hash: string }[] = [];
  // Days without stories take up places too: with 3 empty ones among the first 60, 57 are listed.
  for (const date of (await listDigestFiles(resolvedPaths)).slice(0, MAX_DAYS)) {
    const digest = await readDigest(resolvedPaths, date);
    if (!digest || digest.stories.length === 0) continue;
    const { stories, directive, lumoraOverview } = digest;
    days.push({ date, stories: stories.length, hash: shortHash(JSON.stringify(stories)) });
    // The day is in the list by now, whether or not its digest is wanted or still fits.
    if (!wanted.includes(date)) continue;
    const overview = textOf(lumoraOverview?.overview);
    payloads.add(date, { date, directive: textOf(directive), overview, stories });
  }
  return days.length > 0 ? { data: { days, bootstrap: payloads.bootstrap }, count: days.length } : null;
}
