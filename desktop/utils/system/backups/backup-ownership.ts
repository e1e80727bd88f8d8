import { join } from 'node:path';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { isRecord, listOf, recordOf, textOf } from '../../../../src/shared/unknown-values.js';

export type OwnedBackup = { name: string; operationId: string; createdAt: string; sizeBytes: number };

export const OWNERSHIP_FILE = '.kestrelbay-backup-ownership.json';
const OWNERSHIP_VERSION = 1;
const OWNED_BACKUP_NAME = /^kestrelbay-backup-(\d{4}-\d\d-\d\d_\d{6}-\d{3})-([0-9a-f]{32})\.zip$/;

/** The parts of a name that only the application gives; null for every other name. */
export function parseOwnedName(name: string): { stamp: string; operationId: string } | null {
  const match = OWNED_BACKUP_NAME.exec(name);
  return match && { stamp: match[1]!, operationId: match[2]! };
}

/** The backups that the application has written into this folder. One that cannot be read owns nothing. */
export async function readOwnership(folder: string): Promise<OwnedBackup[]> {
  let stored: unknown;
  try {
    stored = JSON.parse((await readIfPresent(join(folder, OWNERSHIP_FILE))) ?? 'null');
  } catch {
    return [];
  }
  const { version, entries } = recordOf(stored);
  if (version !== OWNERSHIP_VERSION) return [];
  return listOf(entries).flatMap((entry) => {
    if (!isRecord(entry)) return [];
    const name = textOf(entry.name);
    const owned = parseOwnedName(name);
    // Somebody may have written the name of a file of their own into it.
    if (!owned || owned.operationId !== entry.operationId) return [];
    const { operationId } = owned;
    return [
      { name, operationId, createdAt: textOf(entry.createdAt), sizeBytes: Number(entry.sizeBytes) || 0 },
    ];
  });
}

export async function changeOwnership(
  folder: string,
  change: (entries: OwnedBackup[]) => OwnedBackup[],
): Promise<void> {
  const path = join(folder, OWNERSHIP_FILE);
  await fileQueue.run(path, async () => {
    const entries = change(await readOwnership(folder));
    await writeFileAtomic(path, JSON.stringify({ version: OWNERSHIP_VERSION, entries }, null, 2));
  });
}
