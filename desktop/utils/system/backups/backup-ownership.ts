import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

export type OwnedBackup = { name: string; operationId: string; createdAt: string; sizeBytes: number };

export const OWNERSHIP_FILE = '.kestrelbay-backup-ownership.json';
const OWNERSHIP_VERSION = 1;
const OWNED_BACKUP_NAME = /^kestrelbay-backup-(\d{4}-\d\d-\d\d_\d{6}-\d{3})-([0-9a-f]{32})\.zip$/;

/** The parts of a name that only the application gives; null for every other name. */
export function parseOwnedName(name: string): { stamp: string; operationId: string } | null {
  const match = OWNED_BACKUP_NAME.exec(name);
  return match && { stamp: match[1]!, operationId: match[2]! };
}

/** The backups that the application has written into this folder. */
export async function readOwnership(folder: string): Promise<OwnedBackup[]> {
  return (await openOwnership(folder).read()).entries;
}

export async function changeOwnership(
  folder: string,
  change: (entries: OwnedBackup[]) => OwnedBackup[],
): Promise<void> {
  await openOwnership(folder).update(({ version, entries }) => ({ version, entries: change(entries) }));
}

function openOwnership(folder: string) {
  return createJsonFile<{ version: number; entries: OwnedBackup[] }>({
    path: join(folder, OWNERSHIP_FILE),
    parse(value, isRescued) {
      // What it names may be deleted one day.
      if (isRescued) throw new Error('A damaged one proves nothing');
      const { version, entries } = recordOf(value);
      return {
        version: OWNERSHIP_VERSION,
        entries: version === OWNERSHIP_VERSION ? listOf(entries).flatMap(readEntry) : [],
      };
    },
    empty: () => ({ version: OWNERSHIP_VERSION, entries: [] }),
  });
}

function readEntry(entry: unknown): OwnedBackup | [] {
  if (!isRecord(entry)) return [];
  const name = textOf(entry.name);
  const owned = parseOwnedName(name);
  // Somebody may have written the name of a file of their own into it.
  if (!owned || owned.operationId !== entry.operationId) return [];
  const { operationId } = owned;
  return { name, operationId, createdAt: textOf(entry.createdAt), sizeBytes: Number(entry.sizeBytes) || 0 };
}
