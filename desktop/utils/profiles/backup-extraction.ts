import { createWriteStream } from 'node:fs';
import { mkdir, readdir, rm, stat, statfs, utimes, writeFile } from 'node:fs/promises';
import { dirname, parse } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { toPortableName } from '../../../src/backend/base/archives/extract-archive.js';
import { isMissing } from '../../../src/backend/base/files/json-file.js';
import {
  type PathFailure,
  resolveWithinRoot,
  revalidateWithinRoot,
} from '../../../src/backend/base/paths/path-policy.js';
import { formatByteSize } from '../../../src/shared/format-byte-size.js';
import { openZip, type ZipArchive, type ZipEntry } from '../zip/zip-reader.js';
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
    await renewSyncEpoch(profileRoot);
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
  const archive = await openZip(archivePath, { allowsZip64: true });
  try {
    const guard = createArchiveGuard(allLimits, (await stat(archivePath)).size);
    await requireRoom(profileRoot, archive.entries);
    for (const entry of archive.entries) {
      const { name } = entry;
      if (name.endsWith('/') || name === MANIFEST_FILE) continue;
      if (name.startsWith(SETTINGS_PREFIX)) {
        summary.skipped++;
        continue;
      }
      if (!guard.filter(entry)) throw new Error(guard.rejection?.message ?? `Archive entry refused: ${name}`);
      const segments = name.split('/').filter(Boolean);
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

/** Found out now and not after an hour, with a disk that is full for everybody. */
async function requireRoom(folder: string, entries: ZipEntry[]): Promise<void> {
  const needed = entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0);
  const { bavail, bsize } = await statfs(folder);
  if (needed > bavail * bsize) {
    throw new Error(`The disk has too little room: this backup needs ${formatByteSize(needed)}`);
  }
}

/** Returns the number of bytes written. */
async function extractEntry(
  archive: ZipArchive,
  entry: ZipEntry,
  profileRoot: string,
  relativePath: string,
): Promise<number> {
  const portablePath = toPortablePath(relativePath);
  for (let number = 1; ; number++) {
    const resolved = resolveWithinRoot(profileRoot, numberPath(portablePath, number));
    if (!resolved.ok) throw new Error(describePathFailure(entry.name, resolved));
    await mkdir(dirname(resolved.path), { recursive: true });
    const target = revalidateWithinRoot(resolved);
    if (!target.ok) throw new Error(describePathFailure(entry.name, target));
    try {
      await writeEntry(archive, entry, target.path);
      return entry.uncompressedSize;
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
    const file = createWriteStream(path, { flags: options.flag, mode: options.mode });
    await pipeline(archive.stream(entry), file);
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

function numberPath(path: string, number: number): string {
  if (number === 1) return path;
  const { dir, name, ext } = parse(path);
  return `${dir && `${dir}/`}${name} (${number})${ext}`;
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
