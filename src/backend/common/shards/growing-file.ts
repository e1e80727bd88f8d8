import { closeSync, fstatSync, openSync, read, type Stats } from 'node:fs';
import { promisify } from 'node:util';

/** What tells whether a file was only appended to since it was read. */
export type FileState = {
  size: number;
  modifiedMs: number;
  inode: number;
  /** The last bytes that were read, as Latin-1: when they moved or changed, the file was rewritten in place. */
  ending: string;
};

export type NewLines = {
  state: FileState;
  /** The lines follow those that are known; otherwise they replace them. */
  isAppended: boolean;
};

export const LINE_END = Buffer.from('\n');
const LINE_FEED = 0x0a;
const CARRIAGE_RETURN = 0x0d;
const ENDING_LENGTH = 64;
// Pieces keep the application responsive while a large file is read, and a file may outgrow the longest text.
const PIECE_LENGTH = 1024 * 1024;

const readFrom = promisify(read);

export function isUnchanged({ size, mtimeMs, ino }: Stats, known: FileState | undefined): boolean {
  return size === known?.size && mtimeMs === known.modifiedMs && ino === known.inode;
}

/** The end of a file whose content ends there. */
export function readEnding(content: Buffer, end = content.length): string {
  return content.toString('latin1', Math.max(0, end - ENDING_LENGTH), end);
}

/** Reads a file, or only what was appended to it since the known state; nothing when it has not changed. */
export async function readNewLines(
  path: string,
  known: FileState | undefined,
  onPiece: (lines: Buffer) => void,
): Promise<NewLines | undefined> {
  // Only the reading leaves this thread: for a small file, each turn through the thread pool takes longer than the rest.
  const file = openSync(path, 'r');
  try {
    const stats = fstatSync(file);
    if (isUnchanged(stats, known)) return undefined;
    const { size, mtimeMs, ino } = stats;
    const isAppended = known !== undefined && ino === known.inode && (await continues(file, known, size));
    let ending = isAppended ? known.ending : '';
    for await (const lines of readPieces(file, isAppended ? known.size : 0, size)) {
      onPiece(lines);
      ending = (ending + readEnding(lines)).slice(-ENDING_LENGTH);
    }
    return { isAppended, state: { size, modifiedMs: mtimeMs, inode: ino, ending } };
  } finally {
    closeSync(file);
  }
}

/** A part of a file in pieces of whole lines. Each piece is valid only until the next one is asked for. */
export async function* readPieces(
  file: number,
  start = 0,
  end = Number.POSITIVE_INFINITY,
): AsyncGenerator<Buffer> {
  let buffer = Buffer.allocUnsafe(Math.min(PIECE_LENGTH, end - start));
  let heldLength = 0;
  for (let position = start; position < end; ) {
    // Only a line that is longer than a piece fills the buffer.
    if (heldLength === buffer.length) buffer = Buffer.concat([buffer], buffer.length * 2);
    const length = Math.min(buffer.length - heldLength, end - position);
    const { bytesRead } = await readFrom(file, buffer, heldLength, length, position);
    if (bytesRead === 0) break;
    position += bytesRead;
    const text = buffer.subarray(0, heldLength + bytesRead);
    const wholeLength = text.lastIndexOf(LINE_FEED) + 1;
    if (wholeLength > 0) yield text.subarray(0, wholeLength);
    text.copyWithin(0, wholeLength);
    heldLength = text.length - wholeLength;
  }
  if (heldLength > 0) yield buffer.subarray(0, heldLength);
}

/** The lines of a piece without their ends. */
export function* splitLines(piece: Buffer): Generator<Buffer> {
  for (let start = 0; start < piece.length; ) {
    const found = piece.indexOf(LINE_FEED, start);
    const next = found < 0 ? piece.length : found + 1;
    const end = found < 0 ? piece.length : found;
    yield piece.subarray(start, end > start && piece[end - 1] === CARRIAGE_RETURN ? end - 1 : end);
    start = next;
  }
}

async function continues(file: number, known: FileState, size: number): Promise<boolean> {
  // A last line without its end may have grown since, so it has to be read again.
  if (size <= known.size || (known.size > 0 && !known.ending.endsWith('\n'))) return false;
  const { ending } = known;
  return ending === readEnding(await readBytes(file, known.size - ending.length, ending.length));
}

async function readBytes(file: number, position: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await readFrom(file, Buffer.allocUnsafe(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}
