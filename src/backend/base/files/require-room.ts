import { statfs } from 'node:fs/promises';
import { formatByteSize } from '#shared/texts/format-byte-size.js';

/** Found out now and not after an hour, with a disk that is full for everybody. */
export async function requireRoom(folder: string, neededBytes: number, what: string): Promise<void> {
  const { bavail, bsize } = await statfs(folder);
  if (neededBytes <= bavail * bsize) return;
  throw new Error(`The disk has too little room: ${what} needs ${formatByteSize(neededBytes)}`);
}
