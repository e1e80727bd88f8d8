import { randomLetters } from '#shared/values/random-id.js';

/** Sorts by its time, such as `2026-05-01T09-05-33_k3x9`. */
export function makeDraftId(nowMs: number): string {
  const time = new Date(nowMs).toISOString().replaceAll(/[:.]/g, '-').slice(0, 'YYYY-MM-DDTHH-MM-SS'.length);
  return `${time}_${randomLetters(4)}`;
}

/** Ids become file names. */
export function isDraftId(id: string): boolean {
  return /^[\w-]{4,40}$/.test(id);
}
