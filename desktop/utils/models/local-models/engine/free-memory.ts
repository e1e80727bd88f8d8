import { execFile } from 'node:child_process';
import { freemem } from 'node:os';
import { promisify } from 'node:util';

/** What the system gives to programs at once: also memory that only keeps copies of files. */
export async function readFreeMemory(): Promise<number> {
  // There Node counts only what is not used at all, which is next to nothing after some days.
  if (process.platform === 'darwin')
    return sumMacPages((await promisify(execFile)('/usr/bin/vm_stat')).stdout);
  return freemem();
}

/** Of the answer of `vm_stat`. */
export function sumMacPages(answer: string): number {
  const read = (name: string) => Number(new RegExp(`${name}\\D+(\\d+)`).exec(answer)?.[1]);
  const pages = read('Pages free') + read('Pages inactive') + read('Pages speculative');
  return pages * read('page size of');
}
