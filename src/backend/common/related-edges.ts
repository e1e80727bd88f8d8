import { randomUUID } from 'node:crypto';
import type { StoredEntry } from './memory-entry.js';
import { recencyOf, similarityOfLowerCase } from './scoring.js';
import { createBestList } from './search-best.js';
import { factsOf } from './search-facts.js';
import { createRecentIndex, RECENT_MS } from './search-indexes.js';
import { getMemoryFilePath } from './shard-path.js';
import type { StoreCore } from './store-core.js';
import type { StoredRecords } from './stored-records.js';

const MIN_SCORE = 0.4;
const MAX_EDGES = 5;

/** Links a new memory to the recent ones of its type and project that are most like it. */
export function createRelatedEdges({ core }: { core: StoreCore }) {
  let records: StoredRecords | undefined;

  return async (entry: StoredEntry, projectId?: string): Promise<void> => {
    // Asked for once: the store keeps them up to date, last when it looked for a duplicate of this memory.
    records ??= await core.current();
    const related = findRelated(records, entry, projectId);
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
    // In one write: each one costs more than the search for them.
    await core.append(path, edges);
  };
}

function findRelated(records: StoredRecords, entry: StoredEntry, projectId?: string) {
  const now = Date.now();
  const { lowerCaseText } = factsOf(entry);
  const projectTag = `project:${projectId}`;
  const { offer, isGoodEnough, best } = createBestList<StoredEntry>(MAX_EDGES);
  for (const candidate of records.indexBy(createRecentIndex).get(entry.type)) {
    if (projectId && !candidate.tags?.includes(projectTag)) continue;
    const facts = factsOf(candidate);
    if (facts.time < now - RECENT_MS) continue;
    const score = similarityOfLowerCase(lowerCaseText, facts.lowerCaseText) + recencyOf(facts.time, now);
    if (score < MIN_SCORE || !isGoodEnough(score)) continue;
    // Last, since it takes the longest.
    if (candidate.id !== entry.id && records.get(candidate.id) === candidate) offer(candidate, score);
  }
  return best;
}
