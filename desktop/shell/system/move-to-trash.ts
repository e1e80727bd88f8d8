import { constants } from 'node:fs';
import { access, lstat, mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, relative } from 'node:path';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { runProgram } from './run-program.js';

const APPLE_SCRIPT = [
  'on run argv',
  'tell application "Finder" to delete (POSIX file (item 1 of argv) as alias)',
  'end run',
];
/** Other drives have no recycle bin: there the file would be gone for good. */
const WINDOWS_SCRIPT = `
$ErrorActionPreference = 'Stop'
$drive = New-Object System.IO.DriveInfo ([System.IO.Path]::GetPathRoot($env:KB_PATH))
if ($drive.DriveType -ne 'Fixed') { exit 1 }
Add-Type -AssemblyName Microsoft.VisualBasic
[Microsoft.VisualBasic.FileIO.FileSystem]::DeleteFile($env:KB_PATH, 'OnlyErrorDialogs', 'SendToRecycleBin')`;

/** Puts a file where the user can get it back. Rejects, and leaves it in its place, where the system has no such place. */
export async function moveToTrash(path: string): Promise<void> {
  if (process.platform !== 'darwin' && process.platform !== 'win32') return moveToFreedesktopTrash(path);
  const { exitCode } =
    process.platform === 'darwin'
      ? await runProgram({
          command: 'osascript',
          args: [...APPLE_SCRIPT.flatMap((line) => ['-e', line]), path],
        })
      : await runProgram({
          command: 'powershell.exe',
          args: ['-NoProfile', '-Command', WINDOWS_SCRIPT],
          env: { KB_PATH: path },
        });
  if (exitCode !== 0) throw new Error('The file could not be moved to the trash');
}

/** The trash that the file managers of Linux share: the file in one folder, and where it came from in another. */
async function moveToFreedesktopTrash(path: string): Promise<void> {
  const { trash, storedPath } = await findTrash(path);
  for (const folder of ['files', 'info']) await mkdir(join(trash, folder), { recursive: true, mode: 0o700 });
  const deletedAt = new Date();
  const localTime = new Date(deletedAt.getTime() - deletedAt.getTimezoneOffset() * 60_000);
  const info = [
    '[Trash Info]',
    `Path=${storedPath.split('/').map(encodeURIComponent).join('/')}`,
    `DeletionDate=${localTime.toISOString().slice(0, 19)}`,
    '',
  ].join('\n');
  const { name, infoPath } = await reserveName(trash, basename(path), info);
  try {
    await rename(path, join(trash, 'files', name));
  } catch (error) {
    await rm(infoPath, { force: true });
    throw error;
  }
}

/** Whoever creates the note has the name. */
async function reserveName(trash: string, wanted: string, info: string) {
  for (let number = 1; ; number++) {
    const name = number === 1 ? wanted : `${wanted}.${number}`;
    const infoPath = join(trash, 'info', `${name}.trashinfo`);
    try {
      await writeFile(infoPath, info, { flag: 'wx' });
      return { name, infoPath };
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

/** Each disk has a trash of its own, since a file cannot be moved between disks in one step. */
async function findTrash(path: string): Promise<{ trash: string; storedPath: string }> {
  const { dev } = await lstat(path);
  const home = process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
  await mkdir(home, { recursive: true });
  if ((await lstat(home)).dev === dev) return { trash: join(home, 'Trash'), storedPath: path };

  let top = dirname(path);
  while (dirname(top) !== top && (await lstat(dirname(top))).dev === dev) top = dirname(top);
  await access(top, constants.W_OK);
  return { trash: join(top, `.Trash-${process.getuid?.()}`), storedPath: relative(top, path) };
}
