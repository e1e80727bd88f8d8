/*
 * Describes each file by its size, its time and what its content tells, with the ending of its
 * name choosing the reader. Conversations are counted in pieces through one buffer that all files
 * share, which works because everything runs synchronously, one file after another; graphs are
 * parsed whole. Content that cannot be parsed costs only the title from inside and the counts,
 * while a file that cannot be opened leaves undefined in its place, so that results stay in line
 * with the paths.
 */
import { closeSync, fstatSync, openSync, readFileSync, readSync } from 'node:fs';
import { basename } from 'node:path';
import { isRecord, recordOf } from '../../shared/records.js';

export type FileDetails = {
  type: 'conversation' | 'graph' | 'unknown';
  title?: string;
  messageCount?: number;
  nodeCount?: number;
  edgeCount?: number;
};

export type DescribedFile = FileDetails & { size: number; modified: Date };

type OpenFile = { file: number; size: number };

const PIECE_LENGTH = 1024 * 1024;
const LINE_FEED = 0x0a;
const BLANK = 0x20;

/** What a list shows of each file; nothing for one that cannot be read, such as one that was deleted meanwhile. */
export function describeMemoryFiles(paths: readonly string[]): (DescribedFile | undefined)[] {
  // Not cleared beforehand: only the bytes that the last read filled may be looked at.
  const piece = Buffer.allocUnsafe(PIECE_LENGTH);
  return paths.map((path) => {
    try {
      const file = openSync(path, 'r');
      try {
        const { size, mtime } = fstatSync(file);
        return { size, modified: mtime, ...describeFile(path, { file, size }, piece) };
      } finally {
        closeSync(file);
      }
    } catch {
      return undefined;
    }
  });
}

function describeFile(path: string, file: OpenFile, piece: Buffer): FileDetails {
  const name = basename(path);
  if (name.endsWith('.jsonl')) return describeConversation(file, toTitle(name, '.jsonl'), piece);
  if (name.endsWith('.json')) return describeGraph(path, toTitle(name, '.json'));
  return { type: 'unknown', title: name };
}

function describeConversation(file: OpenFile, nameTitle: string, piece: Buffer): FileDetails {
  const type = 'conversation';
  try {
    const { firstLine, count } = countLines(file, piece);
    if (count === 0) return { type };
    const first: unknown = JSON.parse(firstLine);
    // A broken first line throws before this and loses the count as well.
    const titles = isRecord(first) ? [first.conversationTitle, first.title] : [];
    const title = titles.find((value): value is string => typeof value === 'string' && value !== '');
    return { type, title: title ?? nameTitle, messageCount: count };
  } catch {
    return { type, title: nameTitle };
  }
}

/** Counts the lines that are not blank, piece by piece: a file may be longer than any text. */
function countLines({ file, size }: OpenFile, piece: Buffer): { firstLine: string; count: number } {
  const first: Buffer[] = [];
  let count = 0;
  let isBlank = true;
  for (let position = 0; position < size; ) {
    const length = readSync(file, piece, 0, PIECE_LENGTH, position);
    // The file may have become shorter since its size was taken; without this the loop would never
    // end.
    if (length === 0) break;
    position += length;
    for (let start = 0; start < length; ) {
      const found = piece.subarray(0, length).indexOf(LINE_FEED, start);
      const end = found < 0 ? length : found;
      // Copied, as the next read overwrites the piece. A first line may span several pieces.
      if (count === 0) first.push(Buffer.from(piece.subarray(start, end)));
      // `isBlank` outlives the piece, so a line cut in two is judged as one. Bytes of letters
      // beyond ASCII lie above 0x7F and never pass for blanks.
      while (isBlank && start < end) isBlank = piece[start++]! <= BLANK;
      if (found >= 0) {
        if (!isBlank) count += 1;
        else if (count === 0) first.length = 0;
        isBlank = true;
      }
      start = end + 1;
    }
  }
  // The last line may lack its line feed: "\n{}\n{}" gives 2, with "{}" as the first line. Joining
  // before decoding keeps characters whole that a piece cut through.
  return { firstLine: Buffer.concat(first).toString(), count: isBlank ? count : count + 1 };
}

function describeGraph(path: string, title: string): FileDetails {
  const type = 'graph';
  try {
    const { nodes, edges } = recordOf(JSON.parse(readFileSync(path, 'utf8')));
    const countOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);
    return { type, title, nodeCount: countOf(nodes), edgeCount: countOf(edges) };
  } catch {
    return { type, title };
  }
}

function toTitle(name: string, ending: string): string {
  // "my_trip-2.json" becomes "my trip 2".
  return name.slice(0, -ending.length).replace(/[_-]/g, ' ');
}
