import { createWorkSlices } from '#base/processes/work-slices.js';
import { isArchived, type MemoryEntry, type StoredEntry } from '../records/memory-entry.js';
import { createRelationIndex } from '../records/search-indexes.js';
import type { StoredRecords } from '../records/stored-records.js';
import type { LiteralMatch } from '../words/literal-match.js';
import { type TextPart, worthOf } from '../words/text-part.js';
import { recencyOf } from './scoring.js';
import { createBestList, isNewer } from './search-best.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';

const NONE: readonly string[] = [];
const NO_MEMOS: ReadonlySet<string> = new Set();
const RELATED_BOOST = 0.1;

/** The score by which a hybrid search ranks: what a search said of a record, and what the record is worth by itself. */
export function createRanking(records: StoredRecords, options: SearchOptions) {
  const { projectId, noMemoBoost } = options;
  const relations = records.indexBy(createRelationIndex).getMap();
  const now = Date.now();
  const relatedTo = (id: string) => relations.get(id) ?? NONE;

  /** `matchedMemos` are the memos among the candidates. */
  function rank(entry: StoredEntry, base: number, matchedMemos: ReadonlySet<string>): number {
    const recency = recencyOf(Date.parse(entry.timestamp ?? ''), now);
    return base + 0.3 * recency + worthOf(entry) + rankRelations(entry, matchedMemos);
  }

  function rankRelations(entry: StoredEntry, matchedMemos: ReadonlySet<string>): number {
    const related = relatedTo(entry.id);
    let boost = related.length > 0 ? RELATED_BOOST : 0;
    if (projectId && entry.tags?.includes(`project:${projectId}`)) boost += 0.2;
    if (noMemoBoost) return boost;
    if (entry.type === 'memo') boost += 0.35;
    else if (related.some((id) => records.get(id)?.type === 'memo')) boost -= 0.08;
    if (related.some((id) => matchedMemos.has(id))) boost += 0.12;
    return boost;
  }

  /** The records of the highest rank among those that hold the query's text, of equal ones the newest. */
  async function pickMatches(
    parts: readonly TextPart[],
    match: LiteralMatch,
    base: number,
    maxCount: number,
  ): Promise<StoredEntry[]> {
    const { offer, isGoodEnough, best } = createBestList(maxCount, isNewer);
    const slices = createWorkSlices();
    for (const part of parts) {
      if (slices.isOver()) await slices.next();
      for (const number of match.findCandidates(part.words)) {
        const entry = part.entries[number];
        if (!entry) continue;
        const alone = base + 0.3 * recencyOf(part.times[number]!, now) + part.worths[number]!;
        const score = alone + rankRelations(entry, NO_MEMOS);
        // The texts come last, since most of a hundred thousand matches need no look at them.
        if (isGoodEnough(entry, score) && isSearched(entry) && match.isInCandidate(entry))
          offer(entry, score);
      }
    }
    return best.map(({ item }) => item);
  }

  function isSearched(entry: StoredEntry): boolean {
    return !isArchived(entry) && matchesFilters(entry, options);
  }

  return { rank, pickMatches };
}

export function isMemo({ type }: MemoryEntry): boolean {
  return type.toLowerCase() === 'memo';
}
