import { execFileSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { userInfo } from 'node:os';
import { writeFileAtomicSync } from '#base/files/write-atomic.js';

/** Writes a secret that only this account may read, also over an older file that others could read. */
export function writePrivateFileSync(path: string, content: string | Uint8Array): void {
  writeFileAtomicSync(path, content, { mode: 0o600 });
  if (process.platform !== 'win32') return;
  try {
    // Windows knows no modes: the file inherits its folder's access list, which may let every account in.
    const grant = `${userInfo().username}:F`;
    execFileSync('icacls', [path, '/inheritance:r', '/grant:r', grant], {
      stdio: 'ignore',
      windowsHide: true,
    });
  } catch (error) {
    rmSync(path, { force: true });
    throw error;
  }
}
