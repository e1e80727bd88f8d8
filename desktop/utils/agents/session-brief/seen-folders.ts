import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { hashShortly } from '../claude-code-export/short-hash.js';

/** Where the folders lie that somebody has asked about since the start, by their marks. */
const places = new Map<string, string>();

/**
 * Remembers by which name records know a folder, so that it is found again once it was moved. Its name alone would not do: each
 * of the user's clients may have a "backend", and of the one whose folder is deleted the other must not hear.
 */
export async function noteFolder(path: string, name: string): Promise<void> {
  const mark = await readMark(path);
  if (!mark) return;
  places.set(mark, path);
  const key = hashShortly(name);
  if ((await readSeen())[key] === mark) return;
  // Whoever asks about the folder is answered also where this cannot be kept.
  await openFile()
    ?.update((seen) => ({ ...seen, [key]: mark }))
    .catch(() => {});
}

/** Null for a name that no folder has had. `path` is null while nobody has asked about the folder's new place. */
export async function recallFolder(name: string): Promise<{ path: string | null } | null> {
  const mark = (await readSeen())[hashShortly(name)];
  if (!mark) return null;
  const path = places.get(mark);
  // It may have gone on since.
  return { path: path && (await readMark(path)) === mark ? path : null };
}

/** The same for as long as the folder exists, wherever on its disk it is moved. */
async function readMark(path: string): Promise<string | null> {
  const stats = await stat(path, { bigint: true }).catch(() => null);
  // The number alone is given to another folder later, and some disks know no time of creation.
  return stats?.birthtimeNs ? hashShortly(`${stats.ino} ${stats.birthtimeNs}`) : null;
}

async function readSeen(): Promise<Record<string, string>> {
  return (
    (await openFile()
      ?.read()
      .catch(() => null)) ?? {}
  );
}

/** Names stand there as digests, since the user may have had them forgotten. */
function openFile() {
  const profileDir = getActiveDataRoot('');
  if (!profileDir) return null;
  return createJsonFile<Record<string, string>>({
    path: join(profileDir, 'code-folders.json'),
    parse: (value) =>
      Object.fromEntries(Object.entries(recordOf(value)).map(([name, mark]) => [name, textOf(mark)])),
    empty: () => ({}),
  });
}
