import { isAscii, isUtf8 } from 'node:buffer';
import { createReadStream } from 'node:fs';
import { open, readFile, stat } from 'node:fs/promises';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { PathProof } from '#base/paths/path-policy.js';
import { createTextDecoder, type TextReader } from '#base/text/create-text-decoder.js';
import { decodeAs, decodeText } from '#base/text/decode-text.js';
import { findEncoding, TELLING_BYTES } from '#base/text/find-encoding.js';
import { changeStorage, pathNow } from '../../../system/storage/change-file.js';
import { keepReplacedFile } from '../../../system/storage/file-versions.js';

/** Larger files are read in parts, and written anew rather than edited. */
const MAX_WHOLE_FILE_BYTES = 5 * 1024 * 1024;

/** Some programs write megabytes without a line break. */
const MAX_LINE_LENGTH = 200_000;
/** A text to find may lie across two pieces. */
const LINE_OVERLAP = 1000;

const NO_TEXT = 'This is not a text file';

export type FilePart = { content: string; bytes: number; size: number; truncated: boolean };

/** Reads at most so many bytes, and never half a character. */
export async function readFilePart({ path }: PathProof, maxBytes: number, offset = 0): Promise<FilePart> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const readBytes = async (from: number, length: number) => {
      const buffer = Buffer.alloc(Math.max(0, Math.min(length, size - from)));
      return buffer.subarray(0, (await file.read(buffer, 0, buffer.length, from)).bytesRead);
    };
    // The part may be too short to tell its encoding.
    const head = await readBytes(0, TELLING_BYTES);
    const part = await readBytes(offset, maxBytes);
    const isCut = offset + part.length < size;
    const encoding = isAscii(head)
      ? findEncoding(part, { isCut })
      : findEncoding(head, { isCut: head.length < size });
    if (!encoding) throw new Error(NO_TEXT);
    const { text, bytes } = isCut
      ? decodeWholeCharacters(part, encoding)
      : { text: decodeAs(part, encoding), bytes: part.length };
    return { content: text, bytes, size, truncated: offset + bytes < size };
  } finally {
    await file.close();
  }
}

/** Where it begins is told in bytes, and roughly in encodings whose characters differ in length. */
type Line = { number: number; offset: number; text: string };

/** The lines of a text file of any size. Endless ones come in pieces. */
export async function* readLines({ path }: PathProof): AsyncGenerator<Line> {
  let decoder: TextReader | undefined;
  let number = 1;
  let offset = 0;
  let rest = '';
  for await (const chunk of createReadStream(path, { highWaterMark: TELLING_BYTES })) {
    if (number === 1 && !rest && findEncoding(chunk, { isCut: true }) === null) throw new Error(NO_TEXT);
    // Plain English tells nothing about the letters that may follow.
    if (!decoder && !isAscii(chunk))
      decoder = createTextDecoder(findEncoding(chunk, { isCut: true }) ?? 'utf-8');
    const [first = '', ...others] = (decoder?.decode(chunk, { stream: true }) ?? String(chunk)).split('\n');
    rest += first;
    for (const next of others) {
      yield { number, offset, text: rest };
      number += 1;
      offset += countBytes(`${rest}\n`, decoder?.encoding);
      rest = next;
    }
    if (rest.length > MAX_LINE_LENGTH) {
      yield { number, offset, text: rest };
      offset += countBytes(rest.slice(0, -LINE_OVERLAP), decoder?.encoding);
      rest = rest.slice(-LINE_OVERLAP);
    }
  }
  if (rest) yield { number, offset, text: rest };
}

function countBytes(text: string, encoding = 'utf-8'): number {
  if (encoding === 'utf-8') return Buffer.byteLength(text);
  return encoding.startsWith('utf-16') ? 2 * text.length : text.length;
}

export async function readWholeText({ path }: PathProof): Promise<string> {
  const text = decodeText(await readWholeFile(path));
  if (text === null) throw new Error(NO_TEXT);
  return text;
}

/**
 * Writes what `change` makes of the text, with no other change in between. Answers the new size in bytes. `change` sees
 * plain line breaks, as models write them; a file from Windows keeps its own.
 */
export function changeTextFile(proof: PathProof, change: (text: string) => string): Promise<number> {
  return changeStorage(proof, async () => {
    const path = pathNow(proof);
    const bytes = await readWholeFile(path);
    // Older programs write other encodings, whose letters would not survive the way there and back.
    if (!isUtf8(bytes)) throw new Error('The file is not in UTF-8, so an edit would damage it');
    if (bytes.includes(0)) throw new Error(NO_TEXT);
    const text = bytes.toString('utf8');
    const isFromWindows = text.includes('\r\n') && !/(^|[^\r])\n/.test(text);
    const changed = isFromWindows ? change(withPlainBreaks(text)).replaceAll('\n', '\r\n') : change(text);
    const { mode } = await stat(path);
    await keepReplacedFile(path, changed);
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
  return readFile(path);
}

/** Leaves off a character that the end cuts through, as it belongs to the next part. */
export function decodeWholeCharacters(part: Buffer, encoding: string): { text: string; bytes: number } {
  for (let bytes = part.length; bytes > part.length - 4; bytes -= 1) {
    const decoder = createTextDecoder(encoding);
    const text = decoder.decode(part.subarray(0, bytes), { stream: true });
    if (decoder.decode() === '') return { text, bytes };
  }
  return { text: decodeAs(part, encoding), bytes: part.length };
}

/** How many lines a file has from this byte on, without holding them in memory. */
export async function countLineBreaks({ path }: PathProof, from: number): Promise<number> {
  let count = 0;
  for await (const chunk of createReadStream(path, { start: from })) {
    for (let place = chunk.indexOf(10); place >= 0; place = chunk.indexOf(10, place + 1)) count += 1;
  }
  return count;
}
