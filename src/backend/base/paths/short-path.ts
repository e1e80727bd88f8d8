import { homedir } from 'node:os';
import { join, posix } from 'node:path';
import { toNameForm } from '#shared/texts/same-name.js';
import { pathEqual } from './canonical-path.js';

/** Whether a text names a place on a disk from its root or the user's own folder on, also on another system. */
export const isFullPath = (text: string) => /^(?:[a-z]:|~)?[\\/]/i.test(text);

/** A path as records name it: with "/" everywhere, and "~" for the user's own folder, which each of their computers has. */
export function shortenPath(path: string, home = homedir()): string {
  const plain = toPlainPath(path);
  const start = toPlainPath(home);
  const isAtHome = plain[start.length] === '/' && pathEqual(plain.slice(0, start.length), start);
  return isAtHome ? `~${plain.slice(start.length)}` : plain;
}

/** Typed paths may begin with "~", as in a terminal. */
export function expandTilde(path: string): string {
  if (path === '~') return homedir();
  return /^~[/\\]/.test(path) ? join(homedir(), path.slice(2)) : path;
}

function toPlainPath(path: string): string {
  return posix.normalize(toNameForm(path).replaceAll('\\', '/')).replace(/(?<=.)\/$/, '');
}
