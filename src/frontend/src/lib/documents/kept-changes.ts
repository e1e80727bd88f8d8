import { isRecord } from '../../../../shared/unknown-values.js';
import { forget, readStored, STORAGE_KEYS, store, storedKeys } from '../storage.js';

/** What the user has changed of a document, and the values on which they did so. */
export type KeptChanges<Item> = { changes: Partial<Item>; since: Partial<Item> };

/**
 * Lies on this computer until the server has answered: no crash takes away what was typed. `name` is that of the document,
 * such as "notebook:abc".
 */
export function keepChanges<Item>(name: string, kept: KeptChanges<Item>): void {
  store(keyOf(name), JSON.stringify(kept));
}

export function forgetChanges(name: string): void {
  const key = keyOf(name);
  if (readStored(key) !== null) forget(key);
}

export function readKeptChanges<Item>(name: string): KeptChanges<Item> | null {
  try {
    const kept: unknown = JSON.parse(readStored(keyOf(name)) ?? 'null');
    // Written by `keepChanges`, and by nobody else.
    return isRecord(kept) && isRecord(kept.changes) && isRecord(kept.since)
      ? (kept as KeptChanges<Item>)
      : null;
  } catch {
    return null;
  }
}

/** The names of all documents of the profile that begin so and have never reached the server. */
export function listKeptNames(beginning: string): string[] {
  const key = keyOf('');
  return storedKeys().flatMap((stored) => {
    const name = stored.startsWith(key) ? stored.slice(key.length) : '';
    return name.startsWith(beginning) && readKeptChanges(name) ? [name] : [];
  });
}

function keyOf(name: string): string {
  return `kestrelbay-draft:${readStored(STORAGE_KEYS.activeProfileId)}/${name}`;
}
