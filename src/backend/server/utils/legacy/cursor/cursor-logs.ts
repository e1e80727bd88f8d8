/*
 * Imports new turns from the log of each workspace folder below a root. A byte offset beside every
 * log marks how far it has been read, and the texts already stored under `Cursor/imported` keep
 * known turns from being added twice. For each log the order is fixed: read from the offset, store
 * the unknown turns, register the project, flush, and only then move the offset. A log root that
 * does not exist is an error; an unreadable list of workspaces is merely logged.
 */
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { open, readdir, readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJsonLines } from '#base/files/json-lines.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { toComparableText } from '#shared/texts/comparable-text.js';
import { errorMessage, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { parseRecord } from '#store/records/parse-record.js';
import { readPieces, splitLines } from '#store/shards/growing-file.js';

type Workspace = {
  /** The name of its folder among the logs. */
  id: string;
  /** Where the user works; empty when nobody knows it. */
  folderPath: string;
  /**
   * The last part of `folderPath`, or the workspace id when there is no path.
   */
  projectId: string;
};

const LOG_NAME = 'all_turns_chronological.jsonl';
/**
 * Holds a count of bytes, not of characters or lines, and lies next to the log it belongs to.
 */
const OFFSET_NAME = '.kestrelbay_last_offset';
/**
 * Counted on the comparable form of a text, not on the text as it was typed.
 */
const MIN_KNOWN_LENGTH = 3;
const LINE_FEED = 0x0a;

/** Remembers what a plug-in of Cursor has logged since the last time. Answers how many turns that were. */
export async function importCursorLogs({ rootDir = defaultLogRoot() } = {}): Promise<number> {
  const root = resolve(rootDir);
  if (!existsSync(root)) throw new Error(`Cursor log root not found: ${root}`);
  const folderPaths = await readFolderPaths(root);
  const memory = new MemoryManager();
  // Read once, before the first workspace: the set holds what was stored before this run and does
  // not grow with the turns added below.
  const knownTexts = await readKnownTexts(memory.baseMemoryPath);
  let count = 0;
  for (const id of await readdir(root)) {
    const logPath = join(root, id, LOG_NAME);
    if (!existsSync(logPath)) continue;
    const offsetPath = join(root, id, OFFSET_NAME);
    // A missing or unreadable offset parses to NaN and becomes 0, so the log is read from its
    // start.
    const start = Number.parseInt((await readIfPresent(offsetPath)) ?? '', 10) || 0;
    if (start >= (await stat(logPath)).size) continue;

    const folderPath = folderPaths.get(id) ?? '';
    // The path may come from Windows.
    const projectId = folderPath.split(/[/\\]/).findLast(Boolean) ?? id;
    const { turns, end } = await readTurns(logPath, start);
    const newTurns = turns.filter((turn) => !knownTexts.has(toComparableText(textOf(turn.content))));
    for (const turn of newTurns) await storeTurn(memory, turn, { id, folderPath, projectId });
    if (newTurns.length > 0) await registerProject(memory, { id, folderPath, projectId });
    // Must come before the offset is written. If the run breaks off in between, the turns are read
    // again and recognised by their text; the other way round, they would be lost.
    await memory.flushBulkImport();
    count += newTurns.length;
    await writeFileAtomic(offsetPath, String(end));
  }
  return count;
}

function defaultLogRoot(): string {
  const { APPDATA } = process.env;
  return APPDATA ? join(APPDATA, 'kestrelbAY') : join(homedir(), '.kestrelbay_cursor_logs');
}

/**
 * With an empty map every workspace still gets imported, under its id instead of its folder name.
 */
async function readFolderPaths(root: string): Promise<Map<string, string>> {
  try {
    const index: unknown = JSON.parse((await readIfPresent(join(root, 'workspaces_index.json'))) ?? '[]');
    const workspaces = listOf(index).map(recordOf);
    return new Map(
      workspaces.map(({ workspaceId, folderPath }) => [textOf(workspaceId), textOf(folderPath)]),
    );
  } catch (error) {
    console.error('[CursorImport] The list of workspaces cannot be read:', errorMessage(error));
    return new Map();
  }
}

async function readKnownTexts(memoryPath: string): Promise<Set<string>> {
  const folder = join(memoryPath, 'Cursor', 'imported');
  // Before the first import the folder does not exist, which simply means that no text is known.
  const names = await readdir(folder).catch(() => []);
  const known = new Set<string>();
  for (const name of names.filter((name) => name.endsWith('.jsonl'))) {
    const text = await readFile(join(folder, name), 'utf8').catch(() => '');
    for (const record of parseJsonLines(text)) known.add(toComparableText(textOf(recordOf(record).content)));
  }
  // Whoever says "ok" again has said something new.
  return new Set([...known].filter((text) => text.length >= MIN_KNOWN_LENGTH));
}

/** The log may be written at this moment, so a last line without its end is left for the next time. */
async function readTurns(logPath: string, start: number): Promise<{ turns: JsonRecord[]; end: number }> {
  const turns: JsonRecord[] = [];
  let end = start;
  const file = await open(logPath);
  try {
    for await (const piece of readPieces(file.fd, start)) {
      // No line feed at the end means an unfinished line. Stopping here leaves `end` in front of
      // it, so the next run reads that line from its beginning.
      if (piece.at(-1) !== LINE_FEED) break;
      for (const line of splitLines(piece)) {
        // Trimming also removes the carriage return of Windows line ends, so a blank line is not
        // reported as unreadable.
        const text = line.toString().trim();
        const turn = parseRecord(text);
        if (turn) turns.push(turn);
        else if (text) console.error('[CursorImport] Passed over a line that cannot be read');
      }
      // The length of the raw bytes, also for lines that were passed over: `ö` moves the offset by
      // two. Counting decoded characters would put the next start inside an earlier line.
      end += piece.length;
    }
  } finally {
    await file.close();
  }
  return { turns, end };
}

async function storeTurn(memory: MemoryManager, turn: JsonRecord, { id, projectId }: Workspace) {
  // The turn is only handed over in bulk here; the caller has to flush afterwards. No `project:`
  // tag is given, as the store derives it from `projectId`.
  await memory.addMemory({
    timestamp: textOf(turn.timestamp) || new Date().toISOString(),
    type: 'cursor_chat',
    content: textOf(turn.content),
    tags: [
      'source:cursor',
      `cursor_workspace:${id}`,
      `speaker:${textOf(turn.role)}`,
      `model:${textOf(turn.modelId) || 'unknown'}`,
    ],
    projectId,
    bulkImport: true,
  });
}

async function registerProject(memory: MemoryManager, { id, folderPath, projectId }: Workspace) {
  // The first project that matches by folder, workspace or name is taken. The check for an empty
  // `folderPath` keeps a workspace without a path from matching a project whose folder is empty
  // too.
  const known = (await memory.getActiveProjects()).find(
    ({ folder, workspaceIds, name }) =>
      (folderPath && folder === folderPath) || workspaceIds?.includes(id) || name === projectId,
  );
  // A known project keeps its id and name, so a project the user calls something else is not
  // doubled under the folder's name.
  await memory.upsertProject({
    id: known?.id ?? randomUUID(),
    name: known?.name ?? projectId,
    folder: folderPath,
    workspaceIds: [id],
    sources: ['cursor'],
  });
}
