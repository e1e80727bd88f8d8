import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { isMissing, readIfPresent } from '#base/files/json-file.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';

/** A workspace of the editor whose log holds something new. */
export type LoggedWorkspace = {
  id: string;
  /** The folder that the user works in; empty when nobody knows it. */
  folderPath: string;
  /** Under this name its turns are kept. */
  projectId: string;
  logPath: string;
  /** Up to where the log was read, in bytes. */
  start: number;
};

const LOG_NAME = 'all_turns_chronological.jsonl';
const OFFSET_NAME = '.kestrelbay_last_offset';

/** Where the editor's plug-in writes. */
export function getDefaultLogRoot({ APPDATA } = process.env): string {
  return resolve(APPDATA ? join(APPDATA, 'ZENTRI') : join(homedir(), '.kestrelbay_cursor_logs'));
}

/** Null when there is no folder of logs. */
export async function findNewWorkspaces(
  logRoot: string,
  { ignoreOffset, debugLog }: { ignoreOffset: boolean; debugLog: DebugLog },
): Promise<LoggedWorkspace[] | null> {
  const ids = await readdir(logRoot).catch((error) => {
    if (isMissing(error)) return null;
    throw error;
  });
  if (!ids) return null;
  const folders = await readFolders(logRoot, debugLog);
  const workspaces: LoggedWorkspace[] = [];
  for (const id of ids) {
    const logPath = join(logRoot, id, LOG_NAME);
    const size = await readSize(logPath);
    const offset = ignoreOffset ? 0 : await readOffset(join(logRoot, id));
    // A log that has become shorter is another one.
    const start = offset > size ? 0 : offset;
    const folderPath = folders.get(id) ?? '';
    if (start < size)
      workspaces.push({ id, folderPath, projectId: nameProject(id, folderPath), logPath, start });
  }
  return workspaces;
}

/** Not through a temporary file: when it is lost, the store still knows the turns that it has. */
export async function saveOffset({ logPath }: LoggedWorkspace, offset: number): Promise<void> {
  await writeFile(join(logPath, '..', OFFSET_NAME), String(offset));
}

async function readFolders(logRoot: string, debugLog: DebugLog): Promise<Map<string, string>> {
  const folders = new Map<string, string>();
  try {
    const entries: unknown = JSON.parse(
      (await readIfPresent(join(logRoot, 'workspaces_index.json'))) ?? '[]',
    );
    for (const entry of Array.isArray(entries) ? entries.filter(isRecord) : []) {
      folders.set(textOf(entry.workspaceId), textOf(entry.folderPath));
    }
  } catch {
    debugLog('[cursor import] the list of workspaces cannot be read, so they go by their ids');
  }
  return folders;
}

/** 0 for what is no workspace. */
async function readSize(logPath: string): Promise<number> {
  try {
    return (await stat(logPath)).size;
  } catch (error) {
    if (isMissing(error) || (error as NodeJS.ErrnoException).code === 'ENOTDIR') return 0;
    throw error;
  }
}

async function readOffset(folder: string): Promise<number> {
  const text = await readFile(join(folder, OFFSET_NAME), 'utf8').catch(() => '');
  return Math.max(0, Number.parseInt(text, 10) || 0);
}

/** The last folder of the path, which may come from Windows. */
function nameProject(workspaceId: string, folderPath: string): string {
  const name = folderPath.split(/[/\\]/).findLast(Boolean) ?? workspaceId;
  return ['', 'global', '.'].includes(name) ? `cursor-workspace-${workspaceId.slice(0, 8)}` : name;
}
