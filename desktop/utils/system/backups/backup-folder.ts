import { readdir, stat } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, resolve } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { findRealPath, isWithinRoot } from '#base/paths/canonical-path.js';
import { getDataFolders } from '#base/paths/data-root.js';
import type { BackupFile } from '#shared/exports/data-management.js';
import { Refusal } from '../http/refusal.js';

/** Also shows exports that the user has saved here. What may be removed is proven elsewhere. */
const BACKUP_FILE = /^kestrelbay-backup-.*\.zip$/;

/** Throws for a folder that backups would take in themselves, each with all earlier ones, or that lies nobody knows where. */
export async function requireBackupFolder(folder: string, dataRoot: string): Promise<void> {
  if (!isAbsolute(folder)) throw new Refusal(400, 'Choose the backup folder by its full path');
  const { PROFILES_ROOT, TEMPLATES_DIR } = getDataFolders(dataRoot);
  const target = await followLinks(folder);
  for (const source of [PROFILES_ROOT, TEMPLATES_DIR, join(dataRoot, 'mcp-servers')]) {
    if (isWithinRoot(await followLinks(source), target)) {
      throw new Refusal(400, 'This folder is part of what is backed up. Choose one outside of it.');
    }
  }
}

/** Makes the folder that the user has chosen. It is made only now: later it would land beside a drive that is away. */
export async function takeBackupFolder(folder: string, dataRoot: string): Promise<void> {
  await requireBackupFolder(folder, dataRoot);
  await makeFolder(folder, { mode: 0o700 });
}

export async function requireChosenFolder(folder: string): Promise<void> {
  const found = await stat(folder).catch(() => null);
  if (found?.isDirectory()) return;
  throw new Refusal(
    409,
    `The backup folder is not there: ${folder}. Connect the drive that it is on, or choose another folder.`,
  );
}

/** Whether a file lies where the backups of any profile are written. */
export function isBackupFile(path: string, backupsDir: string): boolean {
  return BACKUP_FILE.test(basename(path)) && dirname(dirname(resolve(path))) === resolve(backupsDir);
}

/** Newest first; empty where there is no folder yet. */
export async function listBackups(folder: string): Promise<BackupFile[]> {
  const names = await readdir(folder).catch(() => []);
  const backups = await Promise.all(
    names
      .filter((name) => BACKUP_FILE.test(name))
      .map(async (name) => {
        const path = join(folder, name);
        const stats = await stat(path).catch(() => null);
        return stats?.isFile() ? { name, path, sizeBytes: stats.size, mtime: stats.mtimeMs } : null;
      }),
  );
  return backups.filter((backup) => backup !== null).sort((a, b) => b.mtime - a.mtime);
}

/** Follows all links, also on the way to a folder that is still to be created. */
async function followLinks(path: string): Promise<string> {
  const missing: string[] = [];
  for (let existing = resolve(path); ; existing = dirname(existing)) {
    try {
      return join(await findRealPath(existing), ...missing);
    } catch (error) {
      if (!isMissing(error) || dirname(existing) === existing) throw error;
      missing.unshift(basename(existing));
    }
  }
}
