import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { MemoryEntry } from '../records/memory-entry.js';

/** What tells a note of a working file from others; also that of the record made from it. */
type NoteIdentity = Pick<MemoryEntry, 'content' | 'timestamp'>;

const BACKFILLED_TYPES = new Set(['self_note', 'reflection']);

/**
 * Remembers which notes of the working files have been records once. Without it a record that the user deleted would
 * return at the next start, and a note without a time would be added at every start.
 */
export function createBackfillLedger({ basePath }: { basePath: string }) {
  const file = createJsonFile<string[]>({
    path: join(basePath, 'Lumora', 'backfilled.json'),
    parse: (value) => {
      if (!Array.isArray(value)) throw new TypeError('The list of backfilled notes must be a list');
      return value.map(String);
    },
    empty: () => [],
  });

  async function read(): Promise<Set<string>> {
    return new Set(await file.read());
  }

  async function remember(fingerprints: Iterable<string>): Promise<void> {
    const known = await read();
    const added = [...fingerprints].filter((fingerprint) => !known.has(fingerprint));
    if (added.length > 0) await file.update((list) => [...new Set([...list, ...added])]);
  }

  function rememberDeleted(entries: MemoryEntry[]): Promise<void> {
    return remember(entries.filter(({ type }) => BACKFILLED_TYPES.has(type)).map(fingerprintOf));
  }

  return { read, remember, rememberDeleted };
}

/** A digest, so that the ledger holds no second copy of private texts. */
export function fingerprintOf({ content, timestamp = '' }: NoteIdentity): string {
  return createHash('sha256').update(`${content.trim()}|${timestamp}`).digest('hex');
}
