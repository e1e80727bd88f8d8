import { homedir } from 'node:os';
import { join } from 'node:path';

/** Typed paths may begin with "~", as in a terminal. */
export function expandTilde(path: string): string {
  if (path === '~') return homedir();
  return /^~[/\\]/.test(path) ? join(homedir(), path.slice(2)) : path;
}
