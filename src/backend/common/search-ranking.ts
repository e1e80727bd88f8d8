import type { MemoryEntry } from './memory-entry.js';
import { calcProvenanceBoost, recencyOf } from './scoring.js';
import { createBestList } from './search-best.js';
import type { SearchFacts } from './search-facts.js';
import type { SearchOptions } from './search-filters.js';
import { createRelationIndex } from './search-indexes.js';
import type { StoredRecords } from './stored-records.js';

const NONE: readonly string[] = [];
const NO_MEMOS: ReadonlySet<string> = new Set();
const RELATED_BOOST = 0.1;

/** The score by which a hybrid search ranks: what a search said of a record, and what the record is worth by itself. */
export function createRanking(records: StoredRecords, { projectId, noMemoBoost }: SearchOptions) {
  const relations = records.indexBy(createRelationIndex).map;
  const now = Date.now();
  const relatedTo = (id: string) => relations.get(id) ?? NONE;

  /** `matchedMemos` are the memos among the candidates. */
  function rank(facts: SearchFacts, base: number, matchedMemos = NO_MEMOS): number {
    return base + rankAlone(facts) + rankRelations(facts, matchedMemos);
  }

  function rankAlone({ entry, time, worth }: SearchFacts): number {
    const memoBoost = entry.type === 'memo' && !noMemoBoost ? 0.35 : 0;
    return 0.3 * recencyOf(time, now) + calcProvenanceBoost(entry, projectId) + worth + memoBoost;
  }

  function rankRelations({ entry }: SearchFacts, matchedMemos: ReadonlySet<string>): number {
    const related = relatedTo(entry.id);
    let boost = related.length > 0 ? RELATED_BOOST : 0;
    if (noMemoBoost) return boost;
    if (related.some((id) => matchedMemos.has(id))) boost += 0.12;
    if (entry.type !== 'memo' && related.some((id) => records.get(id)?.type === 'memo')) boost -= 0.08;
    return boost;
  }

  /** The records of the highest rank among those that hold the query's text. */
  function pickBest(matches: Iterable<SearchFacts>, base: number, maxCount: number): SearchFacts[] {
    const { offer, isGoodEnough, best } = createBestList<SearchFacts>(maxCount);
    for (const facts of matches) {
      const score = base + rankAlone(facts);
      // Spares most of a hundred thousand matches the look at their links.
      if (isGoodEnough(score + RELATED_BOOST)) offer(facts, score + rankRelations(facts, NO_MEMOS));
    }
    return best.map(({ item }) => item);
  }

  return { rank, pickBest, relatedTo };
}

export function isMemo({ type }: MemoryEntry): boolean {
  return type.toLowerCase() === 'memo';
}
