import { countOf } from '#lib/words/count-of.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

/** A figure of a summary; 0 where an older version has written none. */
export function numberOf(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

/** What a Dream Cycle has put into the archive. The links of these memories go with them, and are none. */
export function countSetAside({ heuristicArchived, llmArchived }: JsonRecord): string {
  return pluralOf(numberOf(heuristicArchived) + numberOf(llmArchived), 'memory', 'memories');
}

/** As in "1 memo" or "1,200 memos". */
export function pluralOf(value: unknown, one: string, many = `${one}s`): string {
  return countOf(numberOf(value), one, many);
}
