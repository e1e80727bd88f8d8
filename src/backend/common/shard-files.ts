import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, dirname, join, sep } from 'node:path';
import { isMissing } from '../base/files/json-file.js';

/** Folders under the store that hold no memories, at any depth. */
const SHARD_SKIP_DIRS: ReadonlySet<string> = new Set(['python-qlora', 'datasets', 'node_modules', '.git']);

/** The log of how the assistant's keystones have changed lies among the memories, but holds none. */
const REVISION_LOG = join('Lumora', 'revisions.jsonl');

const TRANSCRIPT_FOLDERS = [join('Kestrelbay', 'transcripts'), join('Lumora', 'transcripts')];

/** Folders whose ".jsonl" files are no memories: training data, code, and the vectors beside the memories. */
export function isSkippedFolder(path: string): boolean {
  const name = basename(path);
  return SHARD_SKIP_DIRS.has(name) || (name === 'embeddings' && basename(dirname(path)) === 'vectors');
}

export function isShardName(name: string): boolean {
  return name.endsWith('.jsonl') && name !== 'embeddings.jsonl';
}

/** Every shard under a folder, sorted by name within each folder. Links are not followed. */
async function collectShardFiles(folder: string): Promise<string[]> {
  return collect(folder, await readdir(folder, { withFileTypes: true }));
}

async function collect(folder: string, entries: Dirent[]): Promise<string[]> {
  entries.sort((a, b) => (a.name < b.name ? -1 : 1));
  const found = await Promise.all(
    entries.map(async (entry) => {
      const path = join(folder, entry.name);
      if (entry.isDirectory()) return isSkippedFolder(path) ? [] : collectBelow(path);
      const isShard = entry.isFile() && isShardName(entry.name) && !path.endsWith(sep + REVISION_LOG);
      return isShard ? [path] : [];
    }),
  );
  return found.flat();
}

async function collectBelow(path: string): Promise<string[]> {
  try {
    return await collect(path, await readdir(path, { withFileTypes: true }));
  } catch (error) {
    // A folder may be removed during the walk. One that cannot be read stands for its shards, so that the user is told.
    return isMissing(error) ? [] : [path];
  }
}

/** Every shard of a store. The transcript folders count also when they are links to a place outside. */
export async function listStoreShards(basePath: string): Promise<string[]> {
  let walked: string[];
  try {
    walked = await collectShardFiles(basePath);
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
  const linked = await Promise.all(
    // These two are extras: whatever keeps them from being listed must not hide the store itself.
    TRANSCRIPT_FOLDERS.map((name) => collectShardFiles(join(basePath, name)).catch(() => [])),
  );
  return [...new Set([...walked, ...linked.flat()])];
}

/**
 * A text by which shards sort in the order of the walk, so that one shard can be put in its place without a new walk.
 * The lowest character stands for the separator: a folder's files come before those of its longer-named neighbour.
 */
export function loadOrderKey(basePath: string, path: string): string {
  // Every shard lies below the base path.
  return path.slice(basePath.length + 1).replaceAll(sep, '\0');
}
