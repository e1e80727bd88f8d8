import { basename, dirname, join, sep } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { readFolderSync } from '#base/files/read-folder.js';

/** Folders under the store that hold no memories, at any depth. */
const SHARD_SKIP_DIRS: ReadonlySet<string> = new Set(['python-qlora', 'datasets', 'node_modules', '.git']);

/** The log of how the assistant's keystones have changed lies among the memories, but holds none. */
const REVISION_LOG = join('Lumora', 'revisions.jsonl');

const SHARD_ENDING = '.jsonl';
const TRANSCRIPT_FOLDERS = [join('Kestrelbay', 'transcripts'), join('Lumora', 'transcripts')];

/** Folders whose ".jsonl" files are no memories: training data, code, and the vectors beside the memories. */
export function isSkippedFolder(path: string): boolean {
  const name = basename(path);
  return SHARD_SKIP_DIRS.has(name) || (name === 'embeddings' && basename(dirname(path)) === 'vectors');
}

export function isShardName(name: string): boolean {
  return name.endsWith(SHARD_ENDING) && name !== 'embeddings.jsonl';
}

/** Adds every shard under a folder, sorted by name within each folder. Links are not followed. */
function collectShards(folder: string, shards: Set<string>): void {
  const entries = readFolderSync(folder);
  for (const entry of entries.sort((a, b) => (a.name < b.name ? -1 : 1))) {
    const path = folder + sep + entry.name;
    if (entry.isDirectory()) {
      if (!isSkippedFolder(path)) collectBelow(path, shards);
    } else if (entry.isFile() && isShardName(entry.name) && !path.endsWith(sep + REVISION_LOG)) {
      shards.add(path);
    }
  }
}

function collectBelow(path: string, shards: Set<string>): void {
  try {
    collectShards(path, shards);
  } catch (error) {
    // A folder may be removed during the walk. One that cannot be read stands for its shards, so that the user is told.
    if (!isMissing(error)) shards.add(path);
  }
}

/**
 * Every shard of a store. The transcript folders count also when they are links to a place outside. A large store takes so
 * long that a worker has to do it.
 */
export function listStoreShards(basePath: string): string[] {
  const shards = new Set<string>();
  try {
    collectShards(basePath, shards);
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
  for (const name of TRANSCRIPT_FOLDERS) {
    try {
      collectShards(join(basePath, name), shards);
    } catch {
      // The transcript folders are extras: whatever keeps them from being listed must not hide the store itself.
    }
  }
  return [...shards];
}

/**
 * A text by which shards sort. The lowest characters stand for the separator and the end: a folder's files come before those
 * of its longer-named neighbour, and a shard before the copies that sync services put beside it, such as `2027-LAPTOP.jsonl`,
 * whose older lines would else take the place of its own.
 */
export function loadOrderKey(basePath: string, path: string): string {
  // Every shard lies below the base path.
  return `${path.slice(basePath.length + 1, -SHARD_ENDING.length).replaceAll(sep, '\0')}\x01`;
}
