import { randomUUID } from 'node:crypto';
import { BACKGROUND_PAUSE_MS, createWorkSlices } from '#base/processes/work-slices.js';
import { DAY_MS } from '#shared/values/durations.js';
import { addToGroup } from '#shared/values/group-by.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { recencyOf, similarityOfLowerCase } from '../search/scoring.js';
import { createBestList, isNewer } from '../search/search-best.js';
import { getMemoryFilePath } from '../shards/shard-path.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import type { TextPart } from '../words/text-part.js';
import type { StoredEntry } from './memory-entry.js';

/** Memories that are older than this get no more links. */
const RECENT_MS = 30 * DAY_MS;
const MIN_SCORE = 0.4;
const MAX_EDGES = 5;
/** New memories are linked only after this time, since what the user waits for comes first. */
const DELAY_MS = 500;

/** Kept, since each new memory is compared with the same recent ones. */
const lowerCaseTexts = new WeakMap<StoredEntry, string>();
/**
 * For each part the places of the records that were recent when it was first asked for them; they never become more. They
 * are listed by type, and by type and project.
 */
const recentPlaces = new WeakMap<TextPart, ReadonlyMap<string, readonly number[]>>();

/**
 * Links new memories to the recent ones of their type and project that are most like them. Nobody waits for it: the links only
 * help a search, and with many memories it takes longer than all else that storing one does.
 */
export function createRelatedEdges({ core }: { core: StoreCore }) {
  let waiting: { entry: StoredEntry; projectId?: string }[] = [];
  let timer: NodeJS.Timeout | undefined;
  let isFinished = false;
  let lastRun = Promise.resolve();

  function linkLater(entry: StoredEntry, projectId?: string) {
    if (isFinished) return;
    if (waiting.length === 0) timer = setTimeout(linkWaiting, DELAY_MS).unref();
    waiting.push({ entry, projectId });
  }

  /** Links at once what still waits for it, and nothing that comes later. Resolves when all is written. */
  function finish(): Promise<void> {
    isFinished = true;
    clearTimeout(timer);
    return linkWaiting();
  }

  function linkWaiting(): Promise<void> {
    const added = waiting;
    waiting = [];
    lastRun = lastRun.then(async () => {
      for (const { entry, projectId } of added) {
        await link(entry, projectId).catch((error) =>
          storeLog.warn(`createRelatedEdges failed: ${errorMessage(error)}`),
        );
      }
    });
    return lastRun;
  }

  async function link(entry: StoredEntry, projectId?: string): Promise<void> {
    const isThere = (await core.current()).get(entry.id);
    const related = isThere ? await findRelated(await core.readParts(), entry, projectId) : [];
    if (related.length === 0) return;
    const timestamp = new Date().toISOString();
    const tags = ['related', `type:${entry.type}`];
    if (projectId) tags.push(`project:${projectId}`);
    const path = getMemoryFilePath(projectId, timestamp, 'related_edge', tags, undefined, core.basePath);
    const edges = related.map(({ item }) => ({
      id: randomUUID(),
      timestamp,
      type: 'related_edge',
      content: JSON.stringify({ fromId: entry.id, toId: item.id, reason: 'lexical_recent' }),
      tags,
      schemaVersion: 1,
    }));
    // In one write, and without waiting for the disk: a search can do without links.
    await core.append(path, edges, { isFlushed: false });
  }

  return { linkLater, finish };
}

async function findRelated(parts: readonly TextPart[], entry: StoredEntry, projectId?: string) {
  const now = Date.now();
  const text = readLowerCase(entry);
  const wanted = projectId ? withProject(entry.type, `project:${projectId}`) : entry.type;
  const { offer, isGoodEnough, best } = createBestList(MAX_EDGES, isNewer);
  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  for (const part of parts) {
    const { entries, times } = part;
    // The first link of a start lists what is recent in all parts, and most hold nothing that is.
    if (slices.isOver()) await slices.next();
    for (const place of listRecent(part, now).get(wanted) ?? []) {
      if (slices.isOver()) await slices.next();
      const candidate = entries[place];
      if (times[place]! < now - RECENT_MS || !candidate || candidate.id === entry.id) continue;
      const likeness = similarityOfLowerCase(text, readLowerCase(candidate));
      const score = likeness + recencyOf(times[place]!, now);
      if (score >= MIN_SCORE && isGoodEnough(candidate, score)) offer(candidate, score);
    }
  }
  return best;
}

const withProject = (type: string, tag: string) => `${type}\n${tag}`;

function listRecent(part: TextPart, now: number): ReadonlyMap<string, readonly number[]> {
  const known = recentPlaces.get(part);
  if (known) return known;
  const places = new Map<string, number[]>();
  for (const [place, time] of part.times.entries()) {
    const entry = part.entries[place];
    // Also a memory with a time to come counts as recent, and one without any.
    if (!entry || time < now - RECENT_MS || (Number.isNaN(time) && entry.timestamp)) continue;
    const projects = entry.tags?.filter((tag) => tag.startsWith('project:')) ?? [];
    // A tag may stand there twice.
    const lists = new Set([entry.type, ...projects.map((tag) => withProject(entry.type, tag))]);
    for (const list of lists) addToGroup(places, list, place);
  }
  recentPlaces.set(part, places);
  return places;
}

function readLowerCase(entry: StoredEntry): string {
  const text = lowerCaseTexts.get(entry) ?? entry.content.toLowerCase();
  lowerCaseTexts.set(entry, text);
  return text;
}
