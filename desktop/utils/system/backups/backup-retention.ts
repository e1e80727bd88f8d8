import { lstat } from 'node:fs/promises';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import { openZip } from '#base/archives/zip-reader.js';
import type { DebugLog } from '#base/debug-log.js';
import { findRealPath, pathEqual } from '#base/paths/canonical-path.js';
import { type PathProof, resolveWithinRoot, revalidateWithinRoot } from '#base/paths/path-policy.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { MANIFEST_FILE } from '../profiles/backup-manifest.js';
import { changeOwnership, type OwnedBackup, parseOwnedName, readOwnership } from './backup-ownership.js';

export type PruneOutcome = {
  removed: { name: string; sizeBytes: number }[];
  refused: { name: string; reason: string }[];
  /** Why no old backup was looked at. It never means that the new one has failed. */
  skipped: string | null;
  /** How many of the application's own backups were there. */
  ownedCount: number;
};

type Refused = { ok: false; reason: string };

type RetentionOptions = {
  /** Where there is none, nothing is ever removed. */
  trashItem?: (path: string) => Promise<void>;
  debugLog: DebugLog;
};

/** The system itself leads from these to folders of the same name below "/private". */
const APPLE_PRIVATE_PREFIXES = ['/var', '/tmp', '/etc'];

/**
 * Moves old backups to the trash. The folder is the user's own and may hold anything, so a file goes only when every check
 * proves that it is a backup of the application; any doubt keeps it.
 */
export function createRetentionManager({ trashItem, debugLog }: RetentionOptions) {
  /** Notes that the application has written this backup. Never rejects: without the note it is only kept for good. */
  async function recordOwnership(
    folder: string,
    { fileName, sizeBytes }: { fileName: string; sizeBytes: number },
  ): Promise<boolean> {
    const owned = parseOwnedName(fileName);
    if (!owned) return false;
    const entry = {
      name: fileName,
      operationId: owned.operationId,
      createdAt: new Date().toISOString(),
      sizeBytes,
    };
    try {
      await changeOwnership(folder, (entries) => [...entries.filter(({ name }) => name !== fileName), entry]);
      return true;
    } catch {
      debugLog('[retention] a backup was not noted as our own');
      return false;
    }
  }

  async function pruneOldBackups({
    destDir,
    retentionCount,
  }: {
    destDir: string;
    retentionCount: number;
  }): Promise<PruneOutcome> {
    const keptCount = Math.floor(retentionCount);
    if (!Number.isFinite(keptCount) || keptCount < 1) return skip('invalid-retention-count');
    if (!trashItem) return skip('no-recoverable-delete');
    const folder = await proveCanonicalDir(destDir);
    if (!folder.ok) {
      debugLog('[retention] no backup is removed from this folder');
      return skip(folder.reason);
    }
    const present = await findPresent(folder.dir, await readOwnership(folder.dir));
    const outcome: PruneOutcome = { removed: [], refused: [], skipped: null, ownedCount: present.length };
    for (const { name } of present.slice(keptCount)) {
      const proof = await proveDeletable(folder.dir, name);
      // Links may have changed since, however short that is ago.
      const target = proof.ok ? revalidateWithinRoot(proof.resolution) : null;
      if (!proof.ok || !target?.ok) {
        const reason = proof.ok ? `path-${target?.ok === false && target.error.code}` : proof.reason;
        outcome.refused.push({ name, reason });
        continue;
      }
      try {
        await trashItem(target.path);
        outcome.removed.push({ name, sizeBytes: proof.sizeBytes });
      } catch {
        outcome.refused.push({ name, reason: 'trash-failed' });
      }
    }
    if (outcome.refused.length > 0) debugLog('[retention] old backups were kept');
    await forget(folder.dir, outcome.removed);
    return outcome;
  }

  async function forget(folder: string, removed: { name: string }[]): Promise<void> {
    if (removed.length === 0) return;
    const names = new Set(removed.map(({ name }) => name));
    try {
      await changeOwnership(folder, (entries) => entries.filter(({ name }) => !names.has(name)));
    } catch {
      // They are gone, so the next run does not count them.
      debugLog('[retention] the list of our own backups was not written');
    }
  }

  return { recordOwnership, pruneOldBackups };
}

function skip(reason: string): PruneOutcome {
  return { removed: [], refused: [], skipped: reason, ownedCount: 0 };
}

/**
 * Newest first. They were noted as they were written, which no clock and no copy of the folder changes. Those that the user
 * has removed do not count.
 */
async function findPresent(folder: string, entries: OwnedBackup[]): Promise<OwnedBackup[]> {
  const present: OwnedBackup[] = [];
  for (const entry of entries) {
    if (await lstat(join(folder, entry.name)).catch(() => null)) present.unshift(entry);
  }
  return present;
}

/** A folder that is reached through a link may be another one tomorrow. */
async function proveCanonicalDir(folder: string): Promise<{ ok: true; dir: string } | Refused> {
  if (!isAbsolute(folder)) return refuse('backup-dir-not-absolute');
  const lexical = resolve(folder);
  const stats = await lstat(lexical).catch(() => null);
  if (!stats) return refuse('backup-dir-missing');
  if (stats.isSymbolicLink()) return refuse('backup-dir-is-symlink');
  if (!stats.isDirectory()) return refuse('backup-dir-not-a-directory');
  const canonical = await findRealPath(lexical).catch(() => null);
  if (!canonical) return refuse('backup-dir-unresolvable');
  if (!canonicalMatchesLexical(canonical, lexical)) return refuse('backup-dir-not-canonical');
  return { ok: true, dir: canonical };
}

function canonicalMatchesLexical(canonical: string, lexical: string): boolean {
  if (pathEqual(canonical, lexical)) return true;
  return (
    process.platform === 'darwin' &&
    APPLE_PRIVATE_PREFIXES.some((prefix) => lexical === prefix || lexical.startsWith(`${prefix}/`)) &&
    pathEqual(canonical, `/private${lexical}`)
  );
}

async function proveDeletable(
  folder: string,
  name: string,
): Promise<{ ok: true; resolution: PathProof; sizeBytes: number } | Refused> {
  if (!parseOwnedName(name)) return refuse('name-not-app-generated');
  // Looked at as it is: the resolved path below is already behind a link.
  const stats = await lstat(join(folder, name)).catch(() => null);
  if (!stats) return refuse('missing-at-delete-time');
  if (stats.isSymbolicLink()) return refuse('is-symlink');
  if (!stats.isFile()) return refuse('not-a-regular-file');
  const resolution = resolveWithinRoot(folder, name);
  if (!resolution.ok) return refuse(`path-${resolution.error.code}`);
  if (!pathEqual(dirname(resolution.path), folder)) return refuse('not-directly-in-backup-dir');
  const reason = await findDoubt(resolution.path);
  return reason ? refuse(reason) : { ok: true, resolution, sizeBytes: stats.size };
}

/** Reads the manifest alone, so that a backup of many gigabytes is proven at once. Null for a backup of our own. */
async function findDoubt(path: string): Promise<string | null> {
  const archive = await openZip(path).catch(() => null);
  if (!archive) return 'not-a-readable-zip';
  try {
    const entry = archive.entries.find(({ name }) => name === MANIFEST_FILE);
    if (!entry) return 'no-backup-manifest';
    const manifest: unknown = JSON.parse((await archive.read(entry)).toString('utf8'));
    const isOurs = isRecord(manifest) && manifest.version === '1.0' && 'categories' in manifest;
    return isOurs ? null : 'foreign-manifest-schema';
  } catch {
    return 'unreadable-backup-manifest';
  } finally {
    await archive.close();
  }
}

function refuse(reason: string): Refused {
  return { ok: false, reason };
}
