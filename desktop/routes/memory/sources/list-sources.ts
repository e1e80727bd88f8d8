/*
 * Describes the folders at the top of the memory folder as sources, each with its subfolders and a
 * count of files. The sources are read side by side, and so are the subfolders of each. The count
 * takes in files directly in the source and directly in its subfolders, but none that lie deeper.
 */
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { type FolderEntry, readFolder } from '#base/files/read-folder.js';
import type { MemorySource } from '#shared/memory/memory-sources.js';
import { isFromPhone, listEntries } from './source-folder.js';

/** The store's own files, and notes of the user and of agents, which have views of their own. */
const HIDDEN_FOLDERS = new Set(['vectors', 'web-cache', 'Notes', '.scratchpad']);

export async function listMemorySources(memoryPath: string, debugLog: DebugLog): Promise<MemorySource[]> {
  const names = listFolders(await listEntries(memoryPath)).filter(
    (name) => !HIDDEN_FOLDERS.has(name) && !name.startsWith('proj_'),
  );
  return Promise.all(names.map(describeSource));

  async function describeSource(name: string): Promise<MemorySource> {
    const path = join(memoryPath, name);
    const content = await listReadable(path);
    const subfolders = listFolders(content);
    const files = await Promise.all(
      subfolders.map(async (subfolder) => listFiles(await listReadable(join(path, subfolder)))),
    );
    // The lists in files stand in the order of subfolders, so one index serves both. Without such
    // a folder the index is -1, which finds nothing and leaves the empty list.
    const conversations = files[subfolders.indexOf('conversations')] ?? [];
    const hasPhoneConversations = name === 'Kestrelbay' && conversations.some(isFromPhone);
    // The name 'mobile' is added to the list only: its files lie in conversations and have been
    // counted there.
    return {
      name,
      path,
      subfolders: hasPhoneConversations ? [...subfolders, 'mobile'] : subfolders,
      fileCount: listFiles(content).length + files.flat().length,
    };
  }

  /** One folder that cannot be read must not hide the others. */
  async function listReadable(path: string): Promise<FolderEntry[]> {
    return readFolder(path).catch(() => {
      debugLog('[Memory] source folder not readable');
      return [];
    });
  }
}

function listFolders(entries: FolderEntry[]): string[] {
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => name);
}

function listFiles(entries: FolderEntry[]): string[] {
  return entries.filter((entry) => entry.isFile()).map(({ name }) => name);
}
