import { recordOf } from '#shared/values/unknown-values.js';
import { listMarks, type MarkedRecord } from '#store/privacy/marked-record.js';

/** Stands in `madeFrom` beside what is known, where a part of the sources is not. */
const UNKNOWN = 'unknown';

/** Texts of earlier versions do not tell, in `madeFrom`, what they were made of: it may have been private. */
export function knowsOrigins(text: object): boolean {
  const { madeFrom } = recordOf(text);
  return Array.isArray(madeFrom) && !madeFrom.includes(UNKNOWN);
}

/** For a text that is made of these. */
export function joinOrigins(texts: readonly object[]): { madeFrom: string[] } {
  const known = listMarks(texts as readonly MarkedRecord[]);
  return { madeFrom: texts.every(knowsOrigins) ? known : [...known, UNKNOWN] };
}
