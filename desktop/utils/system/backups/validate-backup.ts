import { openZip, type ZipArchive } from '#base/archives/zip-reader.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { MANIFEST_FILE } from '../profiles/backup-manifest.js';

type Expected = { categories: string[]; fileCount: number; signal?: AbortSignal };

/** Entries up to this size are read in one go, which is much faster for many small ones. */
const MAX_WHOLE_BYTES = 2 ** 20;
const ENTRIES_AT_ONCE = 16;

/** Reads every entry of a backup to its end, with the reader that an import uses, and compares it with what was meant. */
export async function validateBackupArchive(
  path: string,
  { categories, fileCount, signal }: Expected,
): Promise<void> {
  const archive = await openZip(path);
  try {
    const entryCount = await readEverything(archive, signal);
    const manifest = await readManifest(archive);
    for (const id of categories) {
      const category = Object.hasOwn(manifest, id) ? manifest[id] : null;
      const isSound = isRecord(category) && textOf(category.label) !== '' && isCount(category.fileCount);
      if (!isSound) throw invalid(`invalid category manifest for ${id}`);
    }
    if (entryCount < fileCount) throw invalid('archive is missing expected entries');
  } finally {
    await archive.close();
  }
}

/** Answers the number of files. */
async function readEverything(archive: ZipArchive, signal?: AbortSignal): Promise<number> {
  await mapInGroups(archive.entries, ENTRIES_AT_ONCE, async (entry) => {
    signal?.throwIfAborted();
    if (entry.uncompressedSize <= MAX_WHOLE_BYTES) await archive.read(entry);
    else for await (const _chunk of archive.stream(entry)) signal?.throwIfAborted();
  });
  return archive.entries.filter(({ name }) => name !== MANIFEST_FILE && !name.endsWith('/')).length;
}

/** What it says of the categories. */
async function readManifest(archive: ZipArchive): Promise<Record<string, unknown>> {
  const entry = archive.entries.find(({ name }) => name === MANIFEST_FILE);
  if (!entry) throw invalid('missing manifest.json');
  const text = (await archive.read(entry)).toString('utf8');
  let manifest: unknown;
  try {
    manifest = JSON.parse(text);
  } catch {
    throw invalid('malformed manifest.json');
  }
  const isSound =
    isRecord(manifest) &&
    manifest.version === '1.0' &&
    textOf(manifest.appVersion) !== '' &&
    !Number.isNaN(Date.parse(textOf(manifest.date))) &&
    isRecord(manifest.categories);
  if (!isSound) throw invalid('invalid manifest schema');
  return (manifest as { categories: Record<string, unknown> }).categories;
}

function isCount(value: unknown): boolean {
  return Number.isInteger(value) && Number(value) >= 0;
}

function invalid(reason: string): Error {
  return new Error(`Backup validation failed: ${reason}`);
}
