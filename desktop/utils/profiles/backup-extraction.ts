import { mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isMissing } from '../../../src/backend/base/files/json-file.js';
import {
  isReservedDeviceName,
  type PathFailure,
  resolveWithinRoot,
  revalidateWithinRoot,
} from '../../../src/backend/base/paths/path-policy.js';
import { openZip, type ZipArchive, type ZipEntry } from '../zip/zip-reader.js';
import { type ArchiveLimits, createArchiveGuard, DEFAULT_LIMITS } from './archive-guard.js';
import { MANIFEST_FILE } from './backup-manifest.js';
import { disarmProfile } from './disarm-profile.js';

export type ImportSummary = {
  files: number;
  /** After decompression. */
  bytes: number;
  /** Settings, and names that Windows reserves for devices. */
  skipped: number;
  /** The archive's top-level folders, sorted. */
  categories: string[];
};

type ImportOptions = {
  archivePath: string;
  /** Must be absent or empty. */
  profileRoot: string;
  limits?: Partial<ArchiveLimits>;
};

/** Settings belong to the machine: their keys are sealed to the one that made the backup. */
const SETTINGS_PREFIX = 'settings/';
/** Holds what lay at the top of the profile. */
const ROOT_RELATIVE_PREFIX = 'other/';
const PROJECTS_INDEX = 'projects/projects_index.json';

/** Extracts a backup into a new profile folder, wholly or not at all. */
export async function importBackupAsProfile(options: ImportOptions): Promise<ImportSummary> {
  const { profileRoot } = options;
  if (await holdsData(profileRoot)) {
    throw new Error('Refusing to import into a directory that already has data');
  }
  try {
    await mkdir(profileRoot, { recursive: true, mode: 0o700 });
    const summary = await extractBackup(options);
    await disarmProfile(profileRoot);
    return summary;
  } catch (error) {
    // The user needs to hear of the first failure, not of one in the clean-up.
    await rm(profileRoot, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}

async function extractBackup({ archivePath, profileRoot, limits }: ImportOptions): Promise<ImportSummary> {
  const allLimits = { ...DEFAULT_LIMITS, ...limits };
  const categories = new Set<string>();
  const summary = { files: 0, bytes: 0, skipped: 0 };
  const archive = await openZip(archivePath);
  try {
    const guard = createArchiveGuard(allLimits, (await stat(archivePath)).size);
    for (const entry of archive.entries) {
      const { name } = entry;
      if (name.endsWith('/') || name === MANIFEST_FILE) continue;
      if (name.startsWith(SETTINGS_PREFIX)) {
        summary.skipped++;
        continue;
      }
      if (!guard.filter(entry)) throw new Error(guard.rejection?.message ?? `Archive entry refused: ${name}`);
      const segments = name.split('/').filter(Boolean);
      if (segments.some(isReservedDeviceName)) {
        summary.skipped++;
        continue;
      }
      if (segments.length > 1) categories.add(segments[0]!);
      summary.bytes += await extractEntry(archive, entry, profileRoot, placeInProfile(name, segments));
      if (summary.bytes > allLimits.maxTotalBytes) throw new Error('Backup expands beyond the size limit');
      summary.files++;
    }
  } finally {
    await archive.close();
  }
  if (summary.files === 0) throw new Error('Backup contained no importable files');
  return { ...summary, categories: [...categories].sort() };
}

/** Where an entry belongs, relative to the profile's folder. */
function placeInProfile(name: string, segments: string[]): string {
  if (name === PROJECTS_INDEX) return segments.at(-1)!;
  return (name.startsWith(ROOT_RELATIVE_PREFIX) ? segments.slice(1) : segments).join('/');
}

/** Returns the number of bytes written. */
async function extractEntry(
  archive: ZipArchive,
  entry: ZipEntry,
  profileRoot: string,
  relativePath: string,
): Promise<number> {
  const resolved = resolveWithinRoot(profileRoot, relativePath);
  if (!resolved.ok) throw new Error(describePathFailure(entry.name, resolved));
  const content = await archive.read(entry);
  const target = revalidateWithinRoot(resolved);
  if (!target.ok) throw new Error(describePathFailure(entry.name, target));
  await mkdir(dirname(target.path), { recursive: true });
  await writeFile(target.path, content);
  return content.length;
}

/** Only a real escape accuses the archive; a name that cannot be stored is reported as what it is. */
function describePathFailure(name: string, { error }: PathFailure): string {
  const isEscape = error.code === 'path_escape' || error.code === 'canonical_escape';
  return isEscape
    ? `Archive entry escapes the profile directory: ${name}`
    : `Could not write "${name}" (${error.code}): ${error.message}`;
}

async function holdsData(path: string): Promise<boolean> {
  try {
    return (await readdir(path)).length > 0;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}
