import { execFile, execFileSync } from 'node:child_process';
import { chmodSync } from 'node:fs';
import { chmod } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { rmSync } from '#base/files/rename-and-remove.js';
import { writeFileAtomicSync } from '#base/files/write-atomic.js';

/** As for the user's own folder: the system, its administrators, and this account. */
const SYSTEM_ACCOUNTS = ['S-1-5-18', 'S-1-5-32-544'];
/** Also for what will lie in the folder. */
const WITH_CONTENT = '(OI)(CI)F';

/** Writes a secret that only this account may read, also over an older file that others could read. */
export function writePrivateFileSync(path: string, content: string | Uint8Array): void {
  writeFileAtomicSync(path, content, { mode: 0o600 });
  if (process.platform !== 'win32') return;
  try {
    closeFileSync(path);
  } catch (error) {
    rmSync(path, { force: true });
    throw error;
  }
}

/** Keeps the computer's other accounts from a file. */
export function closeFileSync(path: string): void {
  if (process.platform !== 'win32') {
    chmodSync(path, 0o600);
    return;
  }
  // Windows knows no modes: the file inherits its folder's access list, which may let every account in.
  const args = [path, ...grant([findAccountId()], 'F')];
  execFileSync(systemProgram('icacls'), args, { stdio: 'ignore', windowsHide: true });
}

/** Keeps them from a folder and all that is in it. */
export async function closeFolder(path: string): Promise<void> {
  if (process.platform !== 'win32') return chmod(path, 0o700);
  const args = [path, ...grant([findAccountId(), ...SYSTEM_ACCOUNTS], WITH_CONTENT)];
  await promisify(execFile)(systemProgram('icacls'), args, { windowsHide: true });
}

function grant(accountIds: string[], rights: string): string[] {
  return ['/inheritance:r', '/grant:r', ...accountIds.map((id) => `*${id}:${rights}`)];
}

let accountId: string | undefined;

/** Names are not enough: a company's account may be called like one of the computer's. */
function findAccountId(): string {
  if (accountId) return accountId;
  const answer = execFileSync(systemProgram('whoami'), ['/user', '/fo', 'csv', '/nh'], {
    encoding: 'latin1',
    windowsHide: true,
  });
  accountId = /S-1-[\d-]+/.exec(answer)?.[0];
  if (!accountId) throw new Error('Windows does not tell whose account this is');
  return accountId;
}

/** Other programs of these names may come first in the path. */
function systemProgram(name: string): string {
  return join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', `${name}.exe`);
}
