/*
 * Finds the editor's workspaces and sums up how much each holds and when it was last used. Threads
 * from the global database are read once and handed to each workspace by its id. For the
 * inventory, a database that cannot be read only leaves its part out, whereas `readWorkspaceItems`
 * on its own lets the error through to its caller.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readFolder } from '#base/files/read-folder.js';
import { compareTexts } from '#base/text/compare-texts.js';
import type { CursorInventory, CursorWorkspaceEntry } from '#shared/imports/cursor-database.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { readTime } from './cursor-turn.js';
import { resolveCursorGlobalDb, resolveCursorWorkspaceRoot, STATE_FILE } from './locations.js';
import {
  loadStateDatabases,
  type OpenStateDatabase,
  readItems,
  type StateDatabase,
} from './state-database.js';
import { GENERATIONS_KEY, PROMPTS_KEY } from './stitch-turns.js';
import { type CursorThread, listThreads, readSharedThreads, TABS_KEY, THREADS_KEY } from './threads.js';
import { buildWorkspaceLabel, resolveWorkspaceMeta } from './workspace-meta.js';

const ITEM_KEYS = [PROMPTS_KEY, GENERATIONS_KEY, THREADS_KEY, TABS_KEY];

/** Every workspace that holds chats, the one used last first. */
export async function inventoryWorkspaces(): Promise<CursorInventory> {
  const open = await loadStateDatabases().catch(() => null);
  if (!open) return { ok: false, error: 'The SQLite reader is not available', workspaces: [] };
  const root = resolveCursorWorkspaceRoot();
  if (!root) return { ok: true, root: null, workspaces: [] };
  // If this fails, the map is empty and workspaces are listed with the threads of their own
  // databases alone.
  const shared = readSharedIfPossible(open);
  const workspaces: CursorWorkspaceEntry[] = [];
  for (const id of await listWorkspaces(root)) {
    const folder = join(root, id);
    const facts = inspectWorkspace(open, folder, shared.get(id));
    // Checked before the folder's details are resolved, which spares that work for workspaces not
    // listed.
    if (!facts || facts.messageCount + facts.composerCount === 0) continue;
    const meta = await resolveWorkspaceMeta(folder);
    workspaces.push({
      id,
      name: buildWorkspaceLabel(id, meta),
      folderPath: meta.folderPath,
      ...facts,
    });
  }
  // Times as texts compare like times.
  workspaces.sort((a, b) => compareTexts(b.lastActivity ?? '', a.lastActivity ?? ''));
  return { ok: true, root, workspaces };
}

/** The ids of the workspaces that have a database. */
export async function listWorkspaces(root: string): Promise<string[]> {
  const entries = await readFolder(root);
  // Folders without a database file are passed over, so opening one later does not meet a missing
  // file.
  return entries
    .filter((entry) => entry.isDirectory() && existsSync(join(root, entry.name, STATE_FILE)))
    .map(({ name }) => name);
}

export function readWorkspaceItems(open: OpenStateDatabase, folder: string): Map<string, unknown> {
  return withDatabase(open, join(folder, STATE_FILE), (database) => readItems(database, ITEM_KEYS));
}

function inspectWorkspace(open: OpenStateDatabase, folder: string, shared: CursorThread[] | undefined) {
  try {
    const items = readWorkspaceItems(open, folder);
    const threads = listThreads(items, shared);
    const generations = listOf(items.get(GENERATIONS_KEY)).map(recordOf);
    // Times kept as numeric text count too; what is no number becomes NaN, which `readTime` turns
    // into undefined.
    const times = [
      ...generations.map(({ unixMs }) => readTime(Number(unixMs))),
      ...threads.map(({ lastUpdatedAt }) => lastUpdatedAt),
    ];
    // Zero stands for no known time. It leads to null below, which sorts as an empty text and so
    // comes last.
    const lastMs = times.reduce((last: number, time) => Math.max(last, time ?? 0), 0);
    // Prompts and generations are added up: 3 and 2 give 5. Messages inside threads are not
    // counted, only the threads themselves.
    return {
      messageCount: listOf(items.get(PROMPTS_KEY)).length + generations.length,
      composerCount: threads.length,
      lastActivity: lastMs > 0 ? new Date(lastMs).toISOString() : null,
    };
  } catch {
    // One that is locked or damaged must not hide the others.
    return undefined;
  }
}

function readSharedIfPossible(open: OpenStateDatabase): Map<string, CursorThread[]> {
  const path = resolveCursorGlobalDb();
  try {
    return path ? withDatabase(open, path, readSharedThreads) : new Map();
  } catch {
    return new Map();
  }
}

function withDatabase<Result>(
  open: OpenStateDatabase,
  path: string,
  read: (database: StateDatabase) => Result,
): Result {
  // Opened outside the `try`, as there is nothing to close when opening fails. `read` must return
  // finished values: a promise or a lazy iterator would outlive the database.
  const database = open(path);
  try {
    return read(database);
  } finally {
    database.close();
  }
}
