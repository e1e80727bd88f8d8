import { stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { type FolderEntry, readFolder } from '#base/files/read-folder.js';
import { canonicalizeWithinRoot } from '#base/paths/canonical-path.js';

type SourceFolder = {
  /** Within the memory folder, with "/" on every system. */
  path: string;
  /** How many levels of folders below it belong to it. Only notes from OneNote have any. */
  depth: number;
  isShown(filename: string): boolean;
};

const CONVERSATIONS = 'Kestrelbay/conversations';
const EXTRACTIONS = 'external/onenote';

/** Where the files of a source's subfolder lie: some subfolders exist only on the screen. */
export async function findSourceFolder(
  memoryPath: string,
  source: string,
  subfolder: string,
): Promise<SourceFolder> {
  const folder = { path: `${source}/${subfolder}`, depth: 0, isShown: () => true };
  if (source === 'Kestrelbay' && subfolder === 'mobile') {
    return { ...folder, path: CONVERSATIONS, isShown: isFromPhone };
  }
  if (source === 'Kestrelbay' && subfolder === 'conversations') {
    return { ...folder, isShown: (filename) => !isFromPhone(filename) };
  }
  if (subfolder !== 'OneNote') return folder;
  if (source === 'Notes') return { ...folder, path: 'Notes/Imported/OneNote', depth: 5 };
  if (source.toLowerCase() !== 'external') return folder;
  const latest = await findLatestFolder(join(memoryPath, EXTRACTIONS));
  return latest ? { ...folder, path: `${EXTRACTIONS}/${latest}`, depth: 3 } : folder;
}

/**
 * The place of a path in the memory folder, undefined outside of it. Not by the rules for new names: other programs have
 * named these files, as their system allows.
 */
export function findWithin(memoryPath: string, path: string): string | undefined {
  const target = canonicalizeWithinRoot(resolve(memoryPath), path.split(/[/\\]/));
  return target.ok ? target.path : undefined;
}

/** Conversations that came from the phone lie among the others. */
export function isFromPhone(filename: string): boolean {
  return filename.includes('__mobile-');
}

/** Nothing for a folder that does not exist. */
export async function listEntries(path: string): Promise<FolderEntry[]> {
  return readFolder(path).catch((error) => {
    if (isMissing(error)) return [];
    throw error;
  });
}

async function findLatestFolder(path: string): Promise<string | undefined> {
  const folders = (await listEntries(path))
    .filter((entry) => entry.isDirectory())
    .map(async ({ name }) => ({ name, modifiedMs: (await stat(join(path, name))).mtimeMs }));
  return (await Promise.all(folders)).sort((a, b) => b.modifiedMs - a.modifiedMs)[0]?.name;
}
