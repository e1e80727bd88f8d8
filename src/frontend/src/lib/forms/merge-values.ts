import { isRecord } from '#shared/values/unknown-values.js';
import { mergeTexts } from '../documents/merge-texts.js';

type Versions = { since: unknown; mine: unknown; theirs: unknown };

/** `replaced` are the texts of `theirs` of which something is missing in the merged value. */
type Merged = { value: unknown; replaced: string[] };

/**
 * One value out of two that have both grown from `since`. A list has what either has added, and lacks what either has
 * taken out. Texts are merged line by line; where both have written the same line, `mine` holds.
 */
export function mergeValues({ since, mine, theirs }: Versions): Merged {
  if (isSame(mine, since) || isSame(mine, theirs)) return { value: theirs, replaced: [] };
  if (isSame(theirs, since)) return { value: mine, replaced: [] };
  if (Array.isArray(mine) && Array.isArray(theirs)) {
    return { value: mergeLists(Array.isArray(since) ? since : [], mine, theirs), replaced: [] };
  }
  if (isRecord(mine) && isRecord(theirs)) return mergeRecords({ since, mine, theirs });
  if (typeof mine !== 'string' || typeof theirs !== 'string') return { value: mine, replaced: [] };
  const base = typeof since === 'string' ? since : '';
  const { text, isWhole } = mergeTexts({ base, mine, theirs }, 'code');
  return { value: text, replaced: isWhole ? [] : [theirs] };
}

export function isSame(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}

function mergeLists(since: unknown[], mine: unknown[], theirs: unknown[]): unknown[] {
  const isIn = (list: unknown[]) => (item: unknown) => list.some((other) => isSame(item, other));
  const kept = theirs.filter((item) => isIn(mine)(item) || !isIn(since)(item));
  return [...kept, ...mine.filter((item) => !isIn(since)(item) && !isIn(theirs)(item))];
}

function mergeRecords({ since, mine, theirs }: Versions): Merged {
  const [before, own, others] = [since, mine, theirs].map((record) => (isRecord(record) ? record : {}));
  const replaced: string[] = [];
  const value: Record<string, unknown> = {};
  for (const key of new Set([...Object.keys(others!), ...Object.keys(own!)])) {
    const merged = mergeValues({ since: before![key], mine: own![key], theirs: others![key] });
    replaced.push(...merged.replaced);
    // A field that either has taken out is undefined here.
    if (merged.value !== undefined) value[key] = merged.value;
  }
  return { value, replaced };
}
