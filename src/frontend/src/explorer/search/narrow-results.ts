import { kindOf } from '#shared/memory/memory-kind.js';
import type { FurtherResults, MemoryRecord } from '#shared/memory/memory-search.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import type { Narrowed } from './kept-search.js';

/** How many there are is missing until that is known. */
type Choice = { value: string; count?: number };

/**
 * The results of one kind and source, with all that one can choose from. `left` tells what else was found, once that is
 * counted. What nothing has any more narrows nothing.
 */
export function narrowResults(
  results: readonly MemoryRecord[],
  wanted: Narrowed,
  left: FurtherResults['left'] | undefined,
): Narrowed & {
  shown: readonly MemoryRecord[];
  kinds: Choice[];
  sources: Choice[];
  /** How many more there are of this kind and source. */
  leftCount: number;
} {
  const kinds = countBy(results, kindOf, left, 'kind');
  const kind = kinds.some(({ value }) => value === wanted.kind) ? wanted.kind : '';
  const ofKind = kind ? results.filter((record) => kindOf(record) === kind) : results;
  const leftOfKind = kind ? left?.filter((part) => part.kind === kind) : left;
  // What was not said anywhere has its kind alone.
  const sources = countBy(ofKind, memorySourceLabel, leftOfKind, 'source').filter(
    ({ value }) => value !== 'other',
  );
  const source = sources.some(({ value }) => value === wanted.source) ? wanted.source : '';
  const shown = source ? ofKind.filter((record) => memorySourceLabel(record) === source) : ofKind;
  const leftHere = leftOfKind?.filter((part) => !source || part.source === source) ?? [];
  const leftCount = leftHere.reduce((sum, { count }) => sum + count, 0);
  return { shown, kinds, sources, kind, source, leftCount };
}

/** The most frequent first. */
function countBy(
  records: readonly MemoryRecord[],
  read: (record: MemoryRecord) => string,
  left: FurtherResults['left'] | undefined,
  field: 'kind' | 'source',
): Choice[] {
  const counts = new Map<string, number>();
  const add = (value: string, count: number) => counts.set(value, (counts.get(value) ?? 0) + count);
  for (const record of records) add(read(record), 1);
  for (const part of left ?? []) add(part[field], part.count);
  return [...counts]
    .sort(([, count], [, other]) => other - count)
    .map(([value, count]) => ({ value, count: left && count }));
}
