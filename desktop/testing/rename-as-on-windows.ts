import fs, { type PathLike } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';

const SCAN_MS = 30;

/**
 * From now on, files get other names only as on Windows: none that is open gives way to another, and no folder moves while
 * something in it is open. A virus scanner opens each file for a moment once it has changed.
 */
export function renameAsOnWindows(): void {
  const { renameSync } = fs;
  const { rename } = fs.promises;
  fs.renameSync = (from, to) => {
    refuseHeld(String(from), String(to));
    renameSync(from, to);
  };
  fs.promises.rename = async (from, to) => {
    refuseHeld(String(from), String(to));
    await rename(from, to);
  };
  syncBuiltinESMExports();
}

function refuseHeld(path: string, dest: string): void {
  const isFolder = fs.statSync(path).isDirectory();
  if (!(isFolder ? listFiles(path) : [dest]).some(isHeld)) return;
  const message = `EPERM: operation not permitted, rename '${path}' -> '${dest}'`;
  throw Object.assign(new Error(message), { code: 'EPERM', syscall: 'rename', path, dest });
}

function isHeld(path: string): boolean {
  const file = fs.statSync(path, { throwIfNoEntry: false });
  if (!file) return false;
  return Date.now() - file.ctimeMs < SCAN_MS || listOpen().includes(path);
}

function listOpen(): PathLike[] {
  const folder = '/proc/self/fd';
  return fs.readdirSync(folder).flatMap((name) => {
    try {
      return fs.readlinkSync(join(folder, name));
    } catch {
      // That one was the list itself.
      return [];
    }
  });
}

function listFiles(folder: string): string[] {
  const entries = fs.readdirSync(folder, { recursive: true, withFileTypes: true });
  return entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
}
