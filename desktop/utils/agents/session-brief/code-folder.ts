import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join, posix, relative, resolve } from 'node:path';
import { findRealPath, pathEqual } from '#base/paths/canonical-path.js';
import { isSameName, toNameForm } from '#shared/texts/same-name.js';
import { toProjectKey } from '#store/privacy/project-name.js';

const FULL_PATH = /^(?:[a-z]:|~)?[\\/]/i;
const WINDOWS_PATH = /^[a-z]:/i;
const NETWORK_PATH = /^[\\/]{2}/;
/** What a worktree has in place of the folder `.git`. */
const WORKTREE = /^gitdir: (.+?)(?:[\\/]\.[^\\/]+)?[\\/]worktrees[\\/][^\\/]+\s*$/;

/**
 * The folder that an agent means by a path, in the one form in which records name it: links are followed, a worktree is the
 * repository that it belongs to, and "~" is the user's own folder on each of their computers.
 */
export async function findCodeFolder(path: string): Promise<string> {
  const full = path.replace(/^~(?=[\\/])/, () => homedir());
  // Folders of a virtual machine are not to be looked for here, and a network could ask for a password.
  const isHere = FULL_PATH.test(path) && isAbsolute(full) && !NETWORK_PATH.test(full);
  const real = isHere && (await findRealPath(full).catch(() => null));
  if (!real) return shortenPath(path);
  const home = await findRealPath(homedir()).catch(homedir);
  return shortenPath(await findMainFolder(real), home);
}

/** As records name it, for paths that are written otherwise. */
export function shortenPath(path: string, home = homedir()): string {
  const plain = toPlainPath(path);
  const start = toPlainPath(home);
  const isAtHome = plain[start.length] === '/' && pathEqual(plain.slice(0, start.length), start);
  return isAtHome ? `~${plain.slice(start.length)}` : plain;
}

/** Whether code lies in a folder or below it. What is no full path is compared by the folders that both name. */
export function isInFolder(path: string, folder: string): boolean {
  if (!FULL_PATH.test(path) || !FULL_PATH.test(folder)) return endsAlike(path, folder);
  const [inner, outer] = [path, folder].map((each) => shortenPath(each)) as [string, string];
  const isSame = WINDOWS_PATH.test(inner) ? isSameName : pathEqual;
  const rest = inner.slice(outer.length);
  return isSame(inner.slice(0, outer.length), outer) && (rest === '' || rest.startsWith('/'));
}

function endsAlike(path: string, other: string): boolean {
  const [names, others] = [path, other].map((each) =>
    each.split(/[/\\]/).filter(Boolean).map(toProjectKey).reverse(),
  ) as [string[], string[]];
  return names.every((name, place) => place >= others.length || name === others[place]);
}

function toPlainPath(path: string): string {
  return posix.normalize(toNameForm(path).replaceAll('\\', '/')).replace(/(?<=.)\/$/, '');
}

async function findMainFolder(path: string): Promise<string> {
  for (let folder = path; folder !== dirname(folder); folder = dirname(folder)) {
    const text = await readFile(join(folder, '.git'), 'utf8').catch(({ code }) => code);
    if (text === 'ENOENT' || text === 'ENOTDIR') continue;
    const main = WORKTREE.exec(text)?.[1];
    return main ? join(resolve(folder, main), relative(folder, path)) : path;
  }
  return path;
}
