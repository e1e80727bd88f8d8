import type { Dirent } from 'node:fs';
import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import { isRecord, recordOf } from '../../../../src/shared/records.js';
import { findSourceFolder, findWithin, listEntries, type SourceFolder } from './source-folder.js';

type MemorySourceFile = FileDetails & {
  /** For notes from OneNote the path below their folder, with "/" on every system. */
  name: string;
  path: string;
  size: number;
  modified: Date;
};

type FileDetails = {
  type: 'conversation' | 'graph' | 'unknown';
  title?: string;
  messageCount?: number;
  nodeCount?: number;
  edgeCount?: number;
};

type ListOptions = { memoryPath: string; source: string; subfolder: string; debugLog: DebugLog };

/** Newest first. */
export async function listSourceFiles(options: ListOptions): Promise<MemorySourceFile[]> {
  const { memoryPath, source, subfolder, debugLog } = options;
  const folder = await findSourceFolder(memoryPath, source, subfolder);
  const root = findWithin(memoryPath, folder.path);
  if (!root) return [];
  const files: MemorySourceFile[] = [];
  // One after the other: some are large, and each is read whole.
  for (const name of await listNames(root, folder, debugLog)) {
    const path = join(root, name);
    try {
      const { size, mtime } = await stat(path);
      const details =
        folder.depth > 0 ? describeNote(name, source === 'Notes') : await describeFile(path, name);
      files.push({ name, path, size, modified: mtime, ...details });
    } catch {
      // It may have been deleted since the folder was read.
      debugLog('[Memory] source file not readable');
    }
  }
  return files.sort((a, b) => b.modified.getTime() - a.modified.getTime());
}

async function listNames(root: string, folder: SourceFolder, debugLog: DebugLog): Promise<string[]> {
  return listBelow(await listEntries(root), '', folder.depth);

  async function listBelow(entries: Dirent[], parent: string, depth: number): Promise<string[]> {
    const names: string[] = [];
    for (const entry of entries) {
      const name = parent + entry.name;
      if (entry.isFile() && folder.isShown(entry.name)) names.push(name);
      if (!entry.isDirectory() || depth === 0) continue;
      const content = await readdir(join(root, name), { withFileTypes: true }).catch(() => {
        debugLog('[Memory] source folder not readable');
        return [];
      });
      names.push(...(await listBelow(content, `${name}/`, depth - 1)));
    }
    return names;
  }
}

function describeNote(name: string, isNotebook: boolean): FileDetails {
  const isConversation = isNotebook && name.toLowerCase().endsWith('.jsonl');
  return { type: isConversation ? 'conversation' : 'unknown', title: basename(name) };
}

async function describeFile(path: string, name: string): Promise<FileDetails> {
  if (name.endsWith('.jsonl')) return describeConversation(path, toTitle(name, '.jsonl'));
  if (name.endsWith('.json')) return describeGraph(path, toTitle(name, '.json'));
  return { type: 'unknown', title: name };
}

async function describeConversation(path: string, nameTitle: string): Promise<FileDetails> {
  const type = 'conversation';
  try {
    const lines = (await readFile(path, 'utf8')).split('\n').filter((line) => line.trim());
    if (!lines[0]) return { type };
    const first: unknown = JSON.parse(lines[0]);
    const titles = isRecord(first) ? [first.conversationTitle, first.title] : [];
    const title = titles.find((value): value is string => typeof value === 'string' && value !== '');
    return { type, title: title ?? nameTitle, messageCount: lines.length };
  } catch {
    return { type, title: nameTitle };
  }
}

async function describeGraph(path: string, title: string): Promise<FileDetails> {
  const type = 'graph';
  try {
    const graph: unknown = JSON.parse(await readFile(path, 'utf8'));
    const { nodes, edges } = recordOf(graph);
    const countOf = (list: unknown) => (Array.isArray(list) ? list.length : 0);
    return { type, title, nodeCount: countOf(nodes), edgeCount: countOf(edges) };
  } catch {
    return { type, title };
  }
}

function toTitle(name: string, ending: string): string {
  return name.slice(0, -ending.length).replace(/[_-]/g, ' ');
}
