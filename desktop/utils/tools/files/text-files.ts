import { open, readFile, stat } from 'node:fs/promises';
import { StringDecoder } from 'node:string_decoder';
import { fileQueue } from '../../files/work-queue.js';
import { writeFileAtomic } from '../../files/write-atomic.js';
import { type PathProof, revalidateWithinRoot } from '../../paths/path-policy.js';
import { requireSafe } from '../../storage/refusal.js';

/** Larger files are read in parts, and written anew rather than edited. */
const MAX_WHOLE_FILE_BYTES = 5 * 1024 * 1024;

export type FilePart = { content: string; bytes: number; size: number; truncated: boolean };

/** Reads at most so many bytes, and never half a character. */
export async function readFilePart({ path }: PathProof, maxBytes: number, offset = 0): Promise<FilePart> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const buffer = Buffer.alloc(Math.max(0, Math.min(maxBytes, size - offset)));
    await file.read(buffer, 0, buffer.length, offset);
    requireTextFile(buffer);
    const content = new StringDecoder('utf8').write(buffer);
    const bytes = Buffer.byteLength(content);
    return { content, bytes, size, truncated: offset + bytes < size };
  } finally {
    await file.close();
  }
}

export async function readWholeText({ path }: Pick<PathProof, 'path'>): Promise<string> {
  const { size } = await stat(path);
  if (size > MAX_WHOLE_FILE_BYTES)
    throw new Error('The file is too large; read it in parts with fs-read-chunk');
  const bytes = await readFile(path);
  requireTextFile(bytes);
  return bytes.toString('utf8');
}

/** Writes what `change` makes of the text, with no other change in between. Answers the new size in bytes. */
export function changeTextFile(proof: PathProof, change: (text: string) => string): Promise<number> {
  return fileQueue.run(proof.path, async () => {
    const { path } = requireSafe(revalidateWithinRoot(proof));
    const changed = change(await readWholeText({ path }));
    const { mode } = await stat(path);
    await writeFileAtomic(path, changed, { mode: mode & 0o777 });
    return Buffer.byteLength(changed);
  });
}

function requireTextFile(bytes: Buffer): void {
  if (bytes.includes(0)) throw new Error('This is not a text file');
}
