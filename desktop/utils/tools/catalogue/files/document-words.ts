import { stat } from 'node:fs/promises';
import type { PathProof } from '#base/paths/path-policy.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { readFormattedFile } from '../../../imports/documents/document-text.js';
import { decodeWholeCharacters, type FilePart, readFilePart, readLines } from './text-files.js';

/** Models read on in a long document or search it again and again, and opening it takes a second each time. */
const KEPT_BYTES = 20 * 2 ** 20;

const PAGE_END = /\n\n(?=\[Page \d+\]\n)/;
const PAGE_NAME = /^\[Page \d+\]\n/;

export type Passage = { place: { line: number } | { page: number }; offset: number; text: string };

/** With the one that was asked for last at the end. */
const known = new Map<string, { state: string; words: Buffer }>();

/** Reads at most so many bytes of a text file or of the words of a document, and never half a character. */
export async function readTextPart(file: PathProof, maxBytes: number, offset = 0): Promise<FilePart> {
  const words = await readWords(file);
  if (!words) return readFilePart(file, maxBytes, offset);
  const { text, bytes } = decodeWholeCharacters(words.subarray(offset, offset + maxBytes), 'utf-8');
  return { content: text, bytes, size: words.length, truncated: offset + bytes < words.length };
}

/** The lines of a text file or a document, and the pages of a PDF, whose lines end within sentences. */
export async function* readPassages(file: PathProof): AsyncGenerator<Passage> {
  const words = await readWords(file);
  if (!words) {
    for await (const { number, offset, text } of readLines(file)) {
      yield { place: { line: number }, offset, text };
    }
    return;
  }
  const isPaged = /\.pdf$/i.test(file.path);
  const slices = createWorkSlices();
  let offset = 0;
  for (const [index, text] of String(words)
    .split(isPaged ? PAGE_END : '\n')
    .entries()) {
    if (slices.isOver()) await slices.next();
    if (isPaged)
      yield { place: { page: index + 1 }, offset, text: text.replace(PAGE_NAME, '').replace(/\s+/g, ' ') };
    else yield { place: { line: index + 1 }, offset, text };
    offset += Buffer.byteLength(text) + (isPaged ? 2 : 1);
  }
}

/** Null for a file whose bytes are its text. */
async function readWords({ path }: PathProof): Promise<Buffer | null> {
  const { size, mtimeMs, ino } = await stat(path);
  const state = `${size} ${mtimeMs} ${ino}`;
  let words = known.get(path)?.state === state ? known.get(path)!.words : null;
  if (!words) {
    const text = await readFormattedFile(path);
    if (text === null) return null;
    if (!text.trim()) throw new Error('The document holds no text, or only pictures of it');
    words = Buffer.from(text);
  }
  known.delete(path);
  known.set(path, { state, words });
  forgetOldest();
  return words;
}

function forgetOldest(): void {
  let bytes = 0;
  for (const [path, { words }] of [...known].reverse()) {
    bytes += words.length;
    if (bytes > KEPT_BYTES) known.delete(path);
  }
}
