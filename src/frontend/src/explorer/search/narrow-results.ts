import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { kindOf } from '../records/memory-type-badge.js';

type Choice = { value: string; count: number };

/** The results of one kind and source, with all that one can choose from. What no result has any more narrows nothing. */
export function narrowResults(
  results: readonly MemoryRecord[],
  wanted: { kind: string; source: string },
): { shown: readonly MemoryRecord[]; kinds: Choice[]; sources: Choice[]; kind: string; source: string } {
  const kinds = countBy(results, kindOf);
  const kind = kinds.some(({ value }) => value === wanted.kind) ? wanted.kind : '';
  const ofKind = kind ? results.filter((record) => kindOf(record) === kind) : results;
  // What was not said anywhere has its kind alone.
  const sources = countBy(ofKind, memorySourceLabel).filter(({ value }) => value !== 'other');
  const source = sources.some(({ value }) => value === wanted.source) ? wanted.source : '';
  const shown = source ? ofKind.filter((record) => memorySourceLabel(record) === source) : ofKind;
  return { shown, kinds, sources, kind, source };
}

/** The most frequent first. */
function countBy(records: readonly MemoryRecord[], read: (record: MemoryRecord) => string): Choice[] {
  const counts = new Map<string, number>();
  for (const record of records) counts.set(read(record), (counts.get(read(record)) ?? 0) + 1);
  return [...counts].map(([value, count]) => ({ value, count })).sort((a, b) => b.count - a.count);
}
