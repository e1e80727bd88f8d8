import { execFile } from 'node:child_process';
import { chmod } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';

/** As for the user's own folder: the system, its administrators, and this account. */
const SYSTEM_ACCOUNTS = ['S-1-5-18', 'S-1-5-32-544'];
/** Also for what will lie in the folder. */
const WITH_CONTENT = '(OI)(CI)F';

/** Writes a secret that only this account may read, also over an older file that others could read. */
export async function writePrivateFile(path: string, content: string | Uint8Array): Promise<void> {
  await writeFileAtomic(path, content, { mode: 0o600 });
  try {
    await closeFile(path);
  } catch (error) {
    await rm(path, { force: true });
    throw error;
  }
}

/** Keeps the computer's other accounts from a file. */
export async function closeFile(path: string): Promise<void> {
  if (process.platform !== 'win32') await chmod(path, 0o600);
  // Windows knows no modes: the file inherits its folder's access list, which may let every account in.
  else await grantOnly(path, [await findAccountId()], 'F');
}

/** Keeps them from a folder and all that is in it. */
export async function closeFolder(path: string): Promise<void> {
  if (process.platform !== 'win32') await chmod(path, 0o700);
  else await grantOnly(path, [await findAccountId(), ...SYSTEM_ACCOUNTS], WITH_CONTENT);
}

async function grantOnly(path: string, accountIds: string[], rights: string): Promise<void> {
  const grants = accountIds.map((id) => `*${id}:${rights}`);
  await runSystemProgram('icacls', [path, '/inheritance:r', '/grant:r', ...grants]);
}

/** Names are not enough: a company's account may be called like one of the computer's. */
async function findAccountId(): Promise<string> {
  const [accountId] =
    /S-1-[\d-]+/.exec(await runSystemProgram('whoami', ['/user', '/fo', 'csv', '/nh'])) ?? [];
  if (!accountId) throw new Error('Windows does not tell whose account this is');
  return accountId;
}

async function runSystemProgram(name: string, args: string[]): Promise<string> {
  // Other programs of these names may come first in the path.
  const path = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', `${name}.exe`);
  const { stdout } = await promisify(execFile)(path, args, { encoding: 'latin1', windowsHide: true });
  return stdout;
}
