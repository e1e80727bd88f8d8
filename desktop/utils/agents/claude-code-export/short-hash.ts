import { createHash } from 'node:crypto';

/** Enough of a digest to tell that something has changed. */
export function hashShortly(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, 16);
}
