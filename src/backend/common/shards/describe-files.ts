import { closeSync, fstatSync, openSync, readFileSync, readSync, type Stats, statSync } from 'node:fs';
import { basename, join, sep } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import type { SourceFileDetails as FileDetails, SourceFile } from '#shared/memory/memory-sources.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { holdsHidden, readShownLines } from './deleted-lines.js';
import { createFileStats, type FileStats, isAsNoted } from './file-stats.js';

/** What is shown of a file: its content's kind, or for one of the many notes no more than its name tells. */
export type Description = 'by-content' | 'as-notebook' | 'as-note';

export type DescribedFiles = {
  /** Each file's description as JSON, one behind the other: a hundred thousand objects would hold up who gets them. */
  texts: Uint8Array<ArrayBuffer>;
  /** Where each description ends in `texts`. */
  ends: Uint32Array<ArrayBuffer>;
  /** No numbers for a file that cannot be read, such as one that was deleted meanwhile. */
  stats: FileStats;
};

export type FilesToDescribe = {
  folder: string;
  description: Description;
  /** They may lead into folders below, with "/" on every system. */
  names: readonly string[];
  /** What the files' attributes said when they were described before. */
  known?: FileStats;
};

type OpenFile = { file: number; size: number };

/** Null for a conversation of which the user has deleted all. */
type Described = { stats: Stats; details: FileDetails | null };

const PIECE_LENGTH = 1024 * 1024;
const LINE_FEED = 0x0a;
const BLANK = 0x20;
const BEGINNING_LENGTH = 60;
const ID = /^[\da-f]{8}[- ][\da-f]{4}[- ]/i;
/** Within a text that somebody wrote, "\\" would stand before the quotation marks. */
const TIME_KEYS = ['"timestamp":"', '"timestamp": "'];
const TITLE_TAG = /("title:(?:[^"\\]|\\.)+")/;

/** Describes the files of a folder for a list; answers nothing where all of them are as they were. */
export function describeMemoryFiles({
  folder,
  description,
  names,
  known,
}: FilesToDescribe): DescribedFiles | undefined {
  const piece = Buffer.allocUnsafe(PIECE_LENGTH);
  const start = join(folder, sep);
  const paths = names.map((name) => start + (sep === '/' ? name : name.replaceAll('/', sep)));
  if (known && isAllAsNoted(paths, known)) return undefined;
  const texts: string[] = [];
  const ends = new Uint32Array(names.length);
  const { stats: allStats, add } = createFileStats(names.length);
  let end = 0;
  for (const [number, name] of names.entries()) {
    try {
      const path = paths[number]!;
      const { stats, details } =
        description === 'by-content' ? describeContent(path, piece) : describeNote(path, description);
      const { size, mtime } = stats;
      add(number, stats);
      const file: SourceFile | null = details && {
        ...{ name, path, size, modified: mtime.toISOString() },
        ...details,
      };
      const text = file ? JSON.stringify(file) : '';
      texts.push(text);
      end += Buffer.byteLength(text);
    } catch {
      // A file that cannot be read, such as one that was deleted meanwhile, is left out of the list.
    }
    ends[number] = end;
  }
  return { texts: new TextEncoder().encode(texts.join('')), ends, stats: allStats };
}

function isAllAsNoted(paths: readonly string[], known: FileStats): boolean {
  try {
    return paths.every((path, number) => isAsNoted(path, number, known));
  } catch {
    // One of them is gone.
    return false;
  }
}

function describeContent(path: string, piece: Buffer): Described {
  const file = openSync(path, 'r');
  try {
    const stats = fstatSync(file);
    return { stats, details: describeFile(path, { file, size: stats.size }, piece) };
  } finally {
    closeSync(file);
  }
}

function describeNote(path: string, description: Description): Described {
  const isConversation = description === 'as-notebook' && path.toLowerCase().endsWith('.jsonl');
  const details: FileDetails = { type: isConversation ? 'conversation' : 'unknown', title: basename(path) };
  return { stats: statSync(path), details };
}

function describeFile(path: string, file: OpenFile, piece: Buffer): FileDetails | null {
  const name = basename(path);
  if (name.endsWith('.jsonl')) return describeConversation(file, toTitle(name, '.jsonl'), piece);
  if (name.endsWith('.json')) return describeRecord(path, toTitle(name, '.json'));
  return { type: 'unknown', title: name };
}

function describeConversation(
  { file, size }: OpenFile,
  nameTitle: string,
  piece: Buffer,
): FileDetails | null {
  const type = 'conversation';
  try {
    let hasHidden = false;
    let lines = countLines(size, (position) => {
      const read = piece.subarray(0, readSync(file, piece, 0, PIECE_LENGTH, position));
      hasHidden ||= holdsHidden(read);
      return read;
    });
    if (hasHidden) {
      const content = readShownLines(readFileSync(file));
      lines = countLines(size, (position) => content.subarray(position, position + PIECE_LENGTH));
    }
    const { firstLine, count, lastTimestamp } = lines;
    // Of what the user has deleted for good, a line end is left.
    if (count === 0) return size > 0 ? null : { type };
    // Most lines hold no title, and to read them as JSON takes longer than to count them. A torn line is read, and
    // fails, so that the file is called by its name.
    const mayHaveTitle = firstLine.includes('itle"') || !firstLine.trimEnd().endsWith('}');
    const first: unknown = mayHaveTitle && parseJson(firstLine);
    const titles = isRecord(first) ? [first.conversationTitle, first.title, recordOf(first.data).title] : [];
    const title = titles.find((value): value is string => typeof value === 'string' && value !== '');
    return { type, title: title ?? findTitle(firstLine, nameTitle), messageCount: count, lastTimestamp };
  } catch {
    return { type, title: nameTitle };
  }
}

/** Names of files were made of titles, and have lost their marks or bear a number; some are but an id. */
function findTitle(line: string, nameTitle: string): string {
  const tag = TITLE_TAG.exec(line)?.[1];
  const title = tag && readConversationTitle({ tags: [JSON.parse(tag)] });
  if (title && !ID.test(title)) return title;
  if (!ID.test(nameTitle)) return nameTitle;
  const said = textOf(recordOf(parseJson(line)).content)
    .replace(/\s+/g, ' ')
    .trim();
  return cutText(said, BEGINNING_LENGTH) || nameTitle;
}

type Lines = { firstLine: string; count: number; lastTimestamp?: string };

/** Counts the lines that are not blank, piece by piece: a file may be longer than any text. */
function countLines(size: number, readPiece: (position: number) => Buffer): Lines {
  /** The first line in parts, as long as it goes on in the next piece. */
  const beginning: Buffer[] = [];
  let firstLine = '';
  let lastTimestamp: string | undefined;
  let count = 0;
  let isBlank = true;
  for (let position = 0; position < size; ) {
    const piece = readPiece(position);
    const { length } = piece;
    if (length === 0) break;
    position += length;
    lastTimestamp = findLastTime(piece) ?? lastTimestamp;
    for (let start = 0; start < length; ) {
      const found = piece.indexOf(LINE_FEED, start);
      const end = found < 0 ? length : found;
      const line = piece.subarray(start, end);
      while (isBlank && start < end) isBlank = piece[start++]! <= BLANK;
      if (found < 0) {
        if (count === 0) beginning.push(Buffer.from(line));
      } else {
        if (!isBlank) count += 1;
        if (!isBlank && count === 1) firstLine = joinText(beginning, line);
        if (isBlank) beginning.length = 0;
        isBlank = true;
      }
      start = end + 1;
    }
  }
  if (!isBlank) count += 1;
  return { firstLine: firstLine || joinText(beginning), count, lastTimestamp };
}

function findLastTime(piece: Buffer): string | undefined {
  for (const key of TIME_KEYS) {
    const found = piece.lastIndexOf(key);
    if (found < 0) continue;
    const start = found + key.length;
    const time = piece.toString('latin1', start, piece.indexOf('"', start));
    return Number.isNaN(Date.parse(time)) ? undefined : time;
  }
  return undefined;
}

function joinText(beginning: readonly Buffer[], end: Buffer = Buffer.alloc(0)): string {
  return (beginning.length > 0 ? Buffer.concat([...beginning, end]) : end).toString();
}

/** A graph, or a chat with the assistant, which has a title of its own. */
function describeRecord(path: string, title: string): FileDetails {
  const type = 'graph';
  try {
    const { nodes, edges, messages, title: ownTitle } = recordOf(parseJson(readFileSync(path, 'utf8')));
    if (!nodes && Array.isArray(messages)) {
      return { type: 'conversation', title: textOf(ownTitle) || title, messageCount: messages.length };
    }
    const countOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);
    return { type, title, nodeCount: countOf(nodes), edgeCount: countOf(edges) };
  } catch {
    return { type, title };
  }
}

function toTitle(name: string, ending: string): string {
  return name.slice(0, -ending.length).replace(/[_-]/g, ' ');
}
