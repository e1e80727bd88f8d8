import type { JsonRecord } from '#shared/values/unknown-values.js';

/** Of a summary that an older version may have written. */
export function countOf(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

/** What a Dream Cycle has put into the archive. The links of these memories go with them, and are none. */
export function countSetAside({ heuristicArchived, llmArchived }: JsonRecord): string {
  return pluralOf(countOf(heuristicArchived) + countOf(llmArchived), 'memory', 'memories');
}

/** As in "1 memo" or "1,200 memos". */
export function pluralOf(value: unknown, one: string, many = `${one}s`): string {
  const count = countOf(value);
  return `${count.toLocaleString()} ${count === 1 ? one : many}`;
}
