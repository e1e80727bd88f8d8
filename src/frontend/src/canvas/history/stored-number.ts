import { readStored } from '../../lib/storage.js';

/** A setting of the interface that is a whole number of 0 or more; null for anything else. */
export function readStoredNumber(key: string): number | null {
  const text = readStored(key)?.trim() ?? '';
  return /^\d+$/.test(text) ? Number(text) : null;
}
