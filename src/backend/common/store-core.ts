import { stat } from 'node:fs';
import { resolve } from 'node:path';
import { promisify } from 'node:util';
import { isMissing } from '../base/files/json-file.js';
import { appendJsonLines } from '../base/files/json-lines.js';
import { createWorkQueue } from '../base/files/work-queue.js';
import { type FileState, isUnchanged } from './growing-file.js';
import type { StoredEntry } from './memory-entry.js';
import { listStoreShards, loadOrderKey } from './shard-files.js';
import { readShard } from './shard-reader.js';
import { type LineEdit, rewriteShard } from './shard-rewrite.js';
import { createStoredRecords } from './stored-records.js';

/** The shards of one store with all that is remembered of them. Every writer of a shard goes through `fileQueue`. */
export type StoreCore = ReturnType<typeof createStoreCore>;

// More at once would run out of file handles on some systems.
const SHARDS_READ_AT_ONCE = 16;

// A third of the cost of the one in `fs/promises`, which counts with thousands of shards at every read.
const statFile = promisify(stat);

const cores = new Map<string, StoreCore>();

/** The importers and the built-in MCP server open the same store in the same process, and share one copy of it. */
export function openStoreCore(baseMemoryPath: string): StoreCore {
  const basePath = resolve(baseMemoryPath);
  const core = cores.get(basePath) ?? createStoreCore(basePath);
  cores.set(basePath, core);
  return core;
}

function createStoreCore(basePath: string) {
  const records = createStoredRecords((path) => loadOrderKey(basePath, path));
  const states = new Map<string, FileState>();
  const shardReads = createWorkQueue();
  /** Shards that this process has written since they were read. */
  const writtenShards = new Set<string>();
  // Counted, so that a change announced during a read is not forgotten when the read ends.
  let announcedChanges = 1;
  let readChanges = 0;

  /** The records as they are on disk now: looks at every shard, and reads what is new in it. */
  const read = createSharedRun(async () => {
    const changes = announcedChanges;
    // Known shards are asked for as well: one that is gone has to be forgotten, and one that was created since the
    // folders were listed has not.
    const paths = [...new Set([...(await listStoreShards(basePath)), ...records.shardPaths()])];
    const areChanged = await Promise.all(paths.map(hasChanged));
    const remaining = paths.filter((_, place) => areChanged[place]).values();
    await Promise.all(Array.from({ length: SHARDS_READ_AT_ONCE }, () => refreshEach(remaining)));
    readChanges = changes;
    return records;
  });

  const readWritten = createSharedRun(async () => {
    await Promise.all([...writtenShards].map(refreshShard));
    return records;
  });

  /**
   * The records with everything that this process has written, without a look at the other shards: for writes and
   * for reads that must be quick.
   */
  function current() {
    return readChanges < announcedChanges ? read() : readWritten();
  }

  async function refreshEach(paths: Iterable<string>) {
    for (const path of paths) await refreshShard(path);
  }

  async function hasChanged(path: string): Promise<boolean> {
    const known = states.get(path);
    if (!known) return true;
    // A failure is told by the attempt to read the shard.
    const stats = await statFile(path).catch(() => undefined);
    return !stats || !isUnchanged(stats, known);
  }

  function refreshShard(path: string): Promise<void> {
    return shardReads.run(path, async () => {
      writtenShards.delete(path);
      try {
        const content = await readShard(path, states.get(path));
        if (!content) return;
        if (content.isAppended) records.extendShard(path, content.records, content.unreadIds);
        else records.setShard(path, content.records, content.unreadIds);
        states.set(path, content.state);
      } catch (error) {
        if (!isMissing(error)) {
          writtenShards.add(path);
          throw error;
        }
        forgetShard(path);
      }
    });
  }

  function forgetShard(path: string) {
    states.delete(path);
    records.removeShard(path);
  }

  async function append(path: string, entries: readonly StoredEntry[]): Promise<void> {
    await appendJsonLines(path, [...entries]);
    writtenShards.add(path);
  }

  /** Changes or drops lines of a shard; answers whether any line was. */
  async function rewrite(path: string, edit: LineEdit): Promise<boolean> {
    const isChanged = await rewriteShard(path, edit);
    if (isChanged) {
      // After two rewrites the new file can have the old one's inode, and would pass for that one with lines appended.
      states.delete(path);
      writtenShards.add(path);
    }
    return isChanged;
  }

  /** For code that writes shards by itself: the next use looks at every shard again. */
  function expectChanges() {
    announcedChanges += 1;
  }

  return { basePath, read, current, append, rewrite, expectChanges };
}

/** Who asks during a run waits for the next one, since the present one may have passed what was just written. */
function createSharedRun<T>(run: () => Promise<T>): () => Promise<T> {
  let present: Promise<unknown> = Promise.resolve();
  let next: Promise<T> | undefined;
  return () => {
    next ??= present.then(start, start);
    return next;
  };

  function start() {
    next = undefined;
    const started = run();
    present = started;
    return started;
  }
}
