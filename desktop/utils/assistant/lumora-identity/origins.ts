import { recordOf } from '#shared/values/unknown-values.js';
import { listMarks, type MarkedRecord } from '#store/privacy/marked-record.js';

/** Texts of earlier versions do not tell, in `madeFrom`, what they were made of: it may have been private. */
export function knowsOrigins(text: object): boolean {
  return Array.isArray(recordOf(text).madeFrom);
}

/** For a text that is made of these. Nothing where one of them does not know its own. */
export function joinOrigins(texts: readonly object[]): { madeFrom?: string[] } {
  return texts.every(knowsOrigins) ? { madeFrom: listMarks(texts as readonly MarkedRecord[]) } : {};
}
