import { stat } from 'node:fs/promises';
import type { PathProof } from '#base/paths/path-policy.js';
import { cutText } from '#shared/texts/cut-text.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { parseTableHead, TABLE_HEAD_LENGTH } from '#shared/values/parse-csv.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { readCount, readFlag, readText, requireText } from '../arguments.js';
import type { BuiltInTool, ToolCall } from '../built-in-tool.js';
import { describeParameters, flag, number, text } from '../parameters.js';
import { readPassages, readTextPart } from './document-words.js';
import { countLineBreaks, readFilePart, readWholeText } from './text-files.js';
import { openWorkspace, orMissing, requirePath, type Workspace, type WorkspaceEntry } from './workspace.js';

const DEFAULT_PART_BYTES = 20_000;
const MAX_PART_BYTES = 200_000;
const MAX_ENTRIES = 1000;
const MAX_ROWS = 1000;
/** More than this costs more than it tells, or does not even fit into a model. */
const MAX_TABLE_LENGTH = 60_000;
const MAX_JSON_LENGTH = 200_000;
const MAX_MATCHES = 50;
const PASSAGE_LENGTH = 300;
/** Hundreds of long documents take minutes, and somebody waits for the answer. */
const MAX_SEARCH_MS = 60_000;
const MAX_UNSEARCHED = 50;

const path = text('Such as src/index.ts');
const maxBytes = number();

export const fileReadingTools: BuiltInTool[] = [
  {
    name: 'fs-list',
    aliases: ['list_files'],
    description: 'Lists the files and folders of the project.',
    parameters: describeParameters({
      path: text(),
      recursive: flag(),
    }),
    needsYes: false,
    run: listFiles,
  },
  {
    name: 'fs-read',
    description: 'Reads the beginning of a file, as read_file_content does.',
    parameters: describeParameters({ path, maxBytes }, ['path']),
    needsYes: false,
    run: readBeginning,
  },
  {
    name: 'fs-read-chunk',
    description: 'Reads a part of a long file.',
    parameters: describeParameters(
      { path: text(), offset: number('In bytes, from nextOffset or search_files'), maxBytes },
      ['path', 'offset'],
    ),
    needsYes: false,
    run: readChunk,
  },
  {
    name: 'fs-read_json',
    description: 'Reads a JSON file of the project.',
    parameters: describeParameters({ path: text() }, ['path']),
    needsYes: false,
    run: readJson,
  },
  {
    name: 'fs-read_csv',
    description: 'Reads a CSV file of the project.',
    parameters: describeParameters({ path: text(), delimiter: text() }, ['path']),
    needsYes: false,
    run: readCsv,
  },
  {
    name: 'read_file_content',
    description: 'Reads a text file, PDF or Word document of the project. Read a file before you change it.',
    parameters: describeParameters({ filePath: path, offset: number() }, ['filePath']),
    needsYes: false,
    run: readFileContent,
  },
  {
    name: 'search_files',
    description:
      'Finds a text in the files of the project, PDFs and Word documents too. What notSearched names may hold it as well.',
    parameters: describeParameters({ query: text(), path: text() }, ['query']),
    needsYes: false,
    run: searchFiles,
  },
];

async function listFiles(args: JsonRecord, call: ToolCall) {
  const { base, list } = await openWorkspace(args, call);
  const folder = readText(args, 'path') ?? '.';
  const recursive = readFlag(args, 'recursive');
  const items: WorkspaceEntry[] = [];
  let truncated = false;
  for await (const entry of list(folder, recursive)) {
    truncated = items.length === MAX_ENTRIES;
    if (truncated) break;
    items.push(entry);
  }
  return { base, path: folder, items, count: items.length, recursive, ...(truncated && { truncated }) };
}

async function readBeginning(args: JsonRecord, call: ToolCall) {
  const { base, name, part } = await readPart(args, call, { offset: 0 });
  const { bytes, truncated, size, content } = part;
  return { base, path: name, bytes, truncated, size, content };
}

async function readChunk(args: JsonRecord, call: ToolCall) {
  const offset = readOffset(args);
  const { base, name, part } = await readPart(args, call, { offset });
  const { bytes, truncated, size, content } = part;
  return { base, path: name, offset, bytes, size, content, nextOffset: truncated ? offset + bytes : null };
}

function readOffset(args: JsonRecord): number {
  return readCount(args, 'offset', { fallback: 0, min: 0, max: Number.MAX_SAFE_INTEGER });
}

async function readPart(
  args: JsonRecord,
  call: ToolCall,
  { offset, usualBytes = DEFAULT_PART_BYTES }: { offset: number; usualBytes?: number },
) {
  const { base, locate } = await openWorkspace(args, call);
  const name = requirePath(args);
  const limit = readCount(args, 'maxBytes', { fallback: usualBytes, max: MAX_PART_BYTES });
  const part = await orMissing(name, readTextPart(locate(name), limit, offset));
  return { base, name, part };
}

async function readJson(args: JsonRecord, call: ToolCall) {
  const { base, name, content, size } = await readWhole(args, call);
  const raw = cutText(content, DEFAULT_PART_BYTES);
  if (content.length > MAX_JSON_LENGTH) {
    return { error: 'The file is too long to read at once. Use search_files or fs-read-chunk.', size, raw };
  }
  try {
    return { base, path: name, size, data: JSON.parse(content) };
  } catch (error) {
    return { error: `Failed to parse JSON: ${errorMessage(error)}`, raw };
  }
}

async function readCsv(args: JsonRecord, call: ToolCall) {
  const { base, locate } = await openWorkspace(args, call);
  const name = requirePath(args);
  const file = locate(name);
  const {
    content,
    bytes,
    size,
    truncated: isCut,
  } = await orMissing(name, readFilePart(file, TABLE_HEAD_LENGTH));
  const wholeRows = isCut ? content.slice(0, content.lastIndexOf('\n') + 1 || content.length) : content;
  // As it comes: a tab is a delimiter, too.
  const table = parseTableHead(wholeRows, String(args.delimiter || '').charAt(0));
  const [headers = [], ...rows] = table.rows;
  let length = 0;
  const shown = rows.slice(0, MAX_ROWS).filter((row) => {
    length += row.join().length;
    return length <= MAX_TABLE_LENGTH;
  });
  const count = rows.length + table.remainingRowCount + (await countLineBreaks(file, bytes));
  const truncated = shown.length < count;
  return { base, path: name, size, headers, rows: shown, count, ...(truncated && { truncated }) };
}

async function readWhole(args: JsonRecord, call: ToolCall) {
  const { base, locate } = await openWorkspace(args, call);
  const name = requirePath(args);
  const content = await orMissing(name, readWholeText(locate(name)));
  // Spreadsheets begin their files with a mark that belongs to no name, and that no JSON may hold.
  return { base, name, content: content.replace(/^\uFEFF/, ''), size: Buffer.byteLength(content) };
}

async function readFileContent(args: JsonRecord, call: ToolCall) {
  const offset = readOffset(args);
  const { name, part } = await readPart(args, call, { offset, usualBytes: MAX_PART_BYTES });
  const { content, size, truncated, bytes } = part;
  return {
    success: true,
    filePath: name,
    size,
    content,
    ...(truncated && { truncated, nextOffset: offset + bytes }),
  };
}

type Found = { path: string; line?: number; page?: number; offset: number; text: string };

async function searchFiles(args: JsonRecord, call: ToolCall) {
  const query = requireText(args, 'query');
  const workspace = await openWorkspace(args, call);
  const end = performance.now() + MAX_SEARCH_MS;
  const results: Found[] = [];
  const notSearched: string[] = [];
  for await (const path of listFilesIn(workspace, readText(args, 'path') ?? '.')) {
    if (results.length > MAX_MATCHES) break;
    try {
      if (performance.now() > end) throw new Error('There was no time left; search it alone, by its path');
      for await (const found of findPassages(workspace.locate(path), query)) {
        results.push({ path, ...found });
        if (results.length > MAX_MATCHES) break;
      }
    } catch (error) {
      // One damaged file must not hide what the others say.
      notSearched.push(`${path}: ${errorMessage(error)}`);
    }
  }
  const truncated = results.length > MAX_MATCHES;
  const more = notSearched.length - MAX_UNSEARCHED;
  return {
    results: results.slice(0, MAX_MATCHES),
    ...(truncated && { truncated }),
    ...(notSearched.length > 0 && { notSearched: notSearched.slice(0, MAX_UNSEARCHED) }),
    ...(more > 0 && { moreNotSearched: more }),
  };
}

async function* listFilesIn({ list, locate }: Workspace, path: string): AsyncGenerator<string> {
  const { path: place } = locate(path, { allowRoot: true });
  if ((await orMissing(path, stat(place))).isFile()) {
    yield path;
    return;
  }
  for await (const { name, type } of list(path, true)) if (type === 'file') yield name;
}

async function* findPassages(file: PathProof, query: string): AsyncGenerator<Omit<Found, 'path'>> {
  const wanted = new RegExp(foldedPattern(query), 'gi');
  for await (const { place, offset, text } of readPassages(file)) {
    wanted.lastIndex = 0;
    for (let match = wanted.exec(text); match; match = 'page' in place ? wanted.exec(text) : null) {
      yield { ...place, offset, text: quotePassage(text, match.index) };
      // What a page says farther on counts, too.
      wanted.lastIndex = match.index + PASSAGE_LENGTH;
    }
  }
}

/** The line or, of a long one, the words around the place. */
function quotePassage(line: string, place: number): string {
  const start = line.length > PASSAGE_LENGTH ? Math.max(0, place - PASSAGE_LENGTH / 3) : 0;
  return cutText(line.slice(start).trim(), PASSAGE_LENGTH);
}
