import { mkdir, readdir, stat, utimes, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { numberName, toPortableName } from '#base/archives/extract-archive.js';
import { openZip, type ZipArchive, type ZipEntry } from '#base/archives/zip-reader.js';
import { fillFile } from '#base/files/fill-file.js';
import { isMissing } from '#base/files/json-file.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { rm } from '#base/files/rename-and-remove.js';
import { requireRoom } from '#base/files/require-room.js';
import { type PathFailure, resolveWithinRoot, revalidateWithinRoot } from '#base/paths/path-policy.js';
import { RUNNING_WORK } from '../backups/backup-files.js';
import { type ArchiveLimits, createArchiveGuard, DEFAULT_LIMITS } from './archive-guard.js';
import { MANIFEST_FILE } from './backup-manifest.js';
import { disarmProfile, renewSyncEpoch } from './disarm-profile.js';

export type ImportSummary = {
  files: number;
  /** After decompression. */
  bytes: number;
  /** Settings, which belong to the machine. */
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

/** Settings belong to the machine, and are read by themselves where there are none yet. */
const SETTINGS_PREFIX = 'settings/';
/** Holds what lay at the top of the profile. */
const ROOT_RELATIVE_PREFIX = 'other/';
const PROJECTS_INDEX = 'projects/projects_index.json';
/** Entries up to this size are read in one go, which is much faster for many small ones. */
const MAX_WHOLE_BYTES = 2 ** 20;
const ENTRIES_AT_ONCE = 16;

/** Extracts a backup into a new profile folder, wholly or not at all. */
export async function importBackupAsProfile(options: ImportOptions): Promise<ImportSummary> {
  const { profileRoot } = options;
  if (await holdsData(profileRoot)) {
    throw new Error('Refusing to import into a directory that already has data');
  }
  try {
    await mkdir(profileRoot, { recursive: true, mode: 0o700 });
    const summary = await extractBackup(options);
    // Earlier versions have put it into their backups.
    await rm(join(profileRoot, RUNNING_WORK), { recursive: true, force: true });
    await disarmProfile(profileRoot);
    await renewSyncEpoch(profileRoot);
    return summary;
  } catch (error) {
    // The user needs to hear of the first failure, not of one in the clean-up.
    await rm(profileRoot, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}

async function extractBackup({ archivePath, profileRoot, limits }: ImportOptions): Promise<ImportSummary> {
  const archive = await openZip(archivePath);
  try {
    const guard = createArchiveGuard({ ...DEFAULT_LIMITS, ...limits }, (await stat(archivePath)).size);
    const { placed, ...summary } = placeEntries(archive.entries, guard);
    if (placed.length === 0) throw new Error('Backup contained no importable files');
    await requireRoom(profileRoot, summary.bytes, 'this backup');
    await extractAll(archive, placed, profileRoot);
    return { files: placed.length, ...summary };
  } finally {
    await archive.close();
  }
}

type PlacedEntry = { entry: ZipEntry; path: string };

/** Judges all entries before the first is written. */
function placeEntries(entries: ZipEntry[], guard: ReturnType<typeof createArchiveGuard>) {
  const categories = new Set<string>();
  const placed: PlacedEntry[] = [];
  let bytes = 0;
  let skipped = 0;
  for (const entry of entries) {
    const { name } = entry;
    if (name.endsWith('/') || name === MANIFEST_FILE) continue;
    if (name.startsWith(SETTINGS_PREFIX)) {
      skipped++;
      continue;
    }
    if (!guard.filter(entry)) throw new Error(guard.rejection?.message ?? `Archive entry refused: ${name}`);
    const segments = name.split('/').filter(Boolean);
    if (segments.length > 1) categories.add(segments[0]!);
    placed.push({ entry, path: placeInProfile(name, segments) });
    bytes += entry.uncompressedSize;
  }
  return { placed, bytes, skipped, categories: [...categories].sort() };
}

async function extractAll(archive: ZipArchive, placed: PlacedEntry[], profileRoot: string): Promise<void> {
  const failures: unknown[] = [];
  await mapInGroups(placed, ENTRIES_AT_ONCE, async ({ entry, path }) => {
    if (failures.length > 0) return;
    // Who throws here would leave others writing into a folder that is being removed.
    await extractEntry(archive, entry, profileRoot, path).catch((error) => failures.push(error));
  });
  if (failures.length > 0) throw failures[0];
}

/** Where an entry belongs, relative to the profile's folder. */
function placeInProfile(name: string, segments: string[]): string {
  if (name === PROJECTS_INDEX) return segments.at(-1)!;
  return (name.startsWith(ROOT_RELATIVE_PREFIX) ? segments.slice(1) : segments).join('/');
}

async function extractEntry(
  archive: ZipArchive,
  entry: ZipEntry,
  profileRoot: string,
  relativePath: string,
): Promise<void> {
  const portablePath = toPortablePath(relativePath);
  for (let number = 1; ; number++) {
    const resolved = resolveWithinRoot(profileRoot, numberName(portablePath, number));
    if (!resolved.ok) throw new Error(describePathFailure(entry.name, resolved));
    await mkdir(dirname(resolved.path), { recursive: true });
    const target = revalidateWithinRoot(resolved);
    if (!target.ok) throw new Error(describePathFailure(entry.name, target));
    try {
      return await writeEntry(archive, entry, target.path);
    } catch (error) {
      // Another system may take two names for one: both files stay.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

async function writeEntry(archive: ZipArchive, entry: ZipEntry, path: string): Promise<void> {
  // Of the rights only the one to run a program has a meaning here.
  const options = { flag: 'wx', mode: 0o666 | (entry.mode & 0o111) };
  if (entry.uncompressedSize <= MAX_WHOLE_BYTES) await writeFile(path, await archive.read(entry), options);
  else {
    const write = (file: Writable) => pipeline(archive.stream(entry), file);
    await fillFile(path, write, { flags: options.flag, mode: options.mode });
  }
  // Lists of images and documents are sorted by it.
  if (entry.modifiedAt) await utimes(path, entry.modifiedAt, entry.modifiedAt);
}

/** Names that Windows refuses would keep the whole backup from being read. Ways out of the profile stay what they are. */
function toPortablePath(path: string): string {
  return path
    .split('/')
    .map((segment) => (isWayOut(segment) ? segment : toPortableName(segment)))
    .join('/');
}

function isWayOut(segment: string): boolean {
  return segment === '..' || /(^|\\)\.\.(\\|$)/.test(segment);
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
