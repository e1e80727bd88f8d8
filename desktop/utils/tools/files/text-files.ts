import { isUtf8 } from 'node:buffer';
import { open, readFile, stat } from 'node:fs/promises';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import type { PathProof } from '../../../../src/backend/base/paths/path-policy.js';
import { pathNow } from '../../storage/change-file.js';

/** Larger files are read in parts, and written anew rather than edited. */
const MAX_WHOLE_FILE_BYTES = 5 * 1024 * 1024;

export type FilePart = { content: string; bytes: number; size: number; truncated: boolean };

/** Reads at most so many bytes, and never half a character. */
export async function readFilePart({ path }: PathProof, maxBytes: number, offset = 0): Promise<FilePart> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    // One byte more tells whether the end would cut through a character.
    const buffer = Buffer.alloc(Math.max(0, Math.min(maxBytes + 1, size - offset)));
    await file.read(buffer, 0, buffer.length, offset);
    requireTextFile(buffer);
    let bytes = Math.min(maxBytes, buffer.length);
    while (bytes > 0 && isInsideCharacter(buffer[bytes])) bytes -= 1;
    return { content: buffer.toString('utf8', 0, bytes), bytes, size, truncated: offset + bytes < size };
  } finally {
    await file.close();
  }
}

export async function readWholeText({ path }: PathProof): Promise<string> {
  return (await readWholeFile(path)).toString('utf8');
}

/**
 * Writes what `change` makes of the text, with no other change in between. Answers the new size in bytes. `change` sees
 * plain line breaks, as models write them; a file from Windows keeps its own.
 */
export function changeTextFile(proof: PathProof, change: (text: string) => string): Promise<number> {
  return fileQueue.run(proof.path, async () => {
    const path = pathNow(proof);
    const bytes = await readWholeFile(path);
    // Older programs write other encodings, whose letters would not survive the way there and back.
    if (!isUtf8(bytes)) throw new Error('The file is not in UTF-8, so an edit would damage it');
    const text = bytes.toString('utf8');
    const isFromWindows = text.includes('\r\n') && !/(^|[^\r])\n/.test(text);
    const changed = isFromWindows ? change(withPlainBreaks(text)).replaceAll('\n', '\r\n') : change(text);
    const { mode } = await stat(path);
    await writeFileAtomic(path, changed, { mode: mode & 0o777 });
    return Buffer.byteLength(changed);
  });
}

export function withPlainBreaks(text: string): string {
  return text.replaceAll('\r\n', '\n');
}

async function readWholeFile(path: string): Promise<Buffer> {
  const { size } = await stat(path);
  if (size > MAX_WHOLE_FILE_BYTES)
    throw new Error('The file is too large; read it in parts with fs-read-chunk');
  const bytes = await readFile(path);
  requireTextFile(bytes);
  return bytes;
}

/** In UTF-8 all bytes of a character but its first begin with the bits 10. */
function isInsideCharacter(byte = 0): boolean {
  return (byte & 0xc0) === 0x80;
}

function requireTextFile(bytes: Buffer): void {
  if (bytes.includes(0)) throw new Error('This is not a text file');
}
