import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { systemClock } from '#base/clock/clock.js';
import { isMissing } from '#base/files/json-file.js';
import { flushFile } from '#base/files/json-lines.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { createSharedRun } from '#base/processes/shared-run.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { createExchangeIndex } from './exchanges/exchange-index.js';
import type { StoredEntry } from './records/memory-entry.js';
import { createRelationIndex } from './records/search-indexes.js';
import { createStoredRecords, type StoredRecords } from './records/stored-records.js';
import { appendShardLines } from './shards/append-lines.js';
import {
  findChangedShards,
  loadSavedShards,
  MANY_SHARDS,
  readManyShards,
  type ShardState,
} from './shards/many-shards.js';
import { loadOrderKey } from './shards/shard-files.js';
import { readShard, type ShardContent } from './shards/shard-reader.js';
import { type LineEdit, type RewriteOptions, rewriteShard } from './shards/shard-rewrite.js';
import { createShardSnapshots } from './shards/shard-snapshots.js';
import { storeLog } from './store-log.js';
import { createTextIndex } from './words/text-index.js';
import type { RecordFacts } from './words/text-part.js';
import { storeJobs } from './workers/store-jobs.js';
import { runStoreJob } from './workers/store-workers.js';

/** The shards of one store with all that is remembered of them. Every writer of a shard goes through `fileQueue`. */
export type StoreCore = ReturnType<typeof createStoreCore>;

// More at once would run out of file handles on some systems, and hold up requests when they all end at the same time.
const SHARDS_READ_AT_ONCE = 16;
/** Lists ask for all ids of a large store, and the first search does not: they are looked at when that has had its turn. */
const IDS_DELAY_MS = 500;
/** How late a search of a large store may see what another program has changed. */
const LOOK_INTERVAL_MS = 15_000;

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
  const textIndex = records.indexBy(createTextIndex);
  // Made before the first read: to fill them later would take long with the records of a large store.
  records.indexBy(createRelationIndex);
  records.indexBy(createExchangeIndex);
  const states = new Map<string, ShardState>();
  const snapshots = createShardSnapshots({ basePath });
  const store = { basePath, snapshots };
  const shardReads = createWorkQueue();
  /** Shards that this process has written since they were read, each with the number of its last write. */
  const writtenShards = new Map<string, number>();
  let writes = 0;
  const unflushedShards = new Set<string>();
  const unreadable = createFirstNotice();
  // Counted, so that a change announced during a read is not forgotten when the read ends.
  let announcedChanges = 1;
  let readChanges = 0;
  let lastLookMs = 0;

  /** The last look that has begun, with the changes that it knows of. */
  let lastLook = { changes: 0, end: Promise.resolve<unknown>(undefined) };

  /** The records as they are on disk now: looks at every shard, and reads what is new in it. */
  const read = createSharedRun(() => {
    const look = lookAtShards();
    lastLook = { changes: announcedChanges, end: look };
    return look;
  });

  async function lookAtShards() {
    const changes = announcedChanges;
    const lastWrite = writes;
    lastLookMs = performance.now();
    const known = [...states.keys()];
    const isSmall = readChanges > 0 && known.length <= MANY_SHARDS;
    const listing = isSmall ? storeJobs.listShards([basePath]) : runStoreJob('listShards', [basePath]);
    // It is awaited below. If it fails while the first snapshots are still being loaded, that must not end the process.
    listing.catch(() => {});
    if (known.length === 0) await loadSavedShards(store, (path) => states.has(path), takeInBatch);
    const unread = await findUnread(await listing, { isFirst: known.length === 0 });
    const isLarge = (await listing).length > MANY_SHARDS;
    // Known shards are asked for as well: one that is gone has to be forgotten, and one that was created since the
    // folders were listed has not.
    const changed = await findChangedShards(known, states);
    const others = isLarge
      ? await readManyShards(store, unread, takeInWhole, { isFirst: known.length === 0 })
      : unread;
    await refreshShards([...others, ...changed]);
    readChanges = changes;
    if (isLarge && known.length === 0) systemClock.after(IDS_DELAY_MS, () => void records.prepare());
    for (const [path, write] of writtenShards) if (write <= lastWrite) writtenShards.delete(path);
    return records;
  }

  const readWritten = createSharedRun(async () => {
    await refreshShards([...writtenShards.keys()]);
    return records;
  });

  /** The records with everything that this process has written, without a look at the other shards. */
  async function current() {
    await endOfFirstLook();
    // An import writes thousands of shards, which would hold up everybody if they were read one by one.
    return readChanges < announcedChanges || writtenShards.size > MANY_SHARDS ? read() : readWritten();
  }

  /** For searches and lists: what other programs have changed in a large store comes a little later. */
  async function recent() {
    // Only then it is known how many shards there are.
    await endOfFirstLook();
    if (states.size <= MANY_SHARDS) return read();
    // Nobody waits for this look: the next search finds what it brings.
    if (performance.now() - lastLookMs > LOOK_INTERVAL_MS) void read().catch(() => {});
    return current();
  }

  /** Whoever asks during the first look at a large store, or at an import, would wait for another one as long. */
  async function endOfFirstLook() {
    if (readChanges < announcedChanges && lastLook.changes === announcedChanges) {
      await lastLook.end.catch(() => {});
    }
  }

  function prepared(look: () => Promise<StoredRecords>, prepare = (found: StoredRecords) => found.prepare()) {
    return async () => {
      const found = await look();
      await prepare(found);
      return found;
    };
  }

  function noteWrite(path: string) {
    writes += 1;
    writtenShards.set(path, writes);
  }

  async function refreshShards(paths: readonly string[]) {
    const remaining = paths.values();
    async function refreshNext() {
      for (const path of remaining) await refreshShard(path);
    }
    await Promise.all(Array.from({ length: SHARDS_READ_AT_ONCE }, refreshNext));
  }

  function refreshShard(path: string): Promise<void> {
    return shardReads.run(path, async () => {
      const write = writtenShards.get(path);
      await takeInShard(path);
      // Not before: whoever asks meanwhile has to wait for it, too.
      if (writtenShards.get(path) === write) writtenShards.delete(path);
    });
  }

  async function takeInShard(path: string): Promise<void> {
    const known = states.get(path);
    try {
      const content = await readShard(path, known);
      if (content) takeIn(path, content);
      if (content && !content.isAppended) await snapshots.drop(path, known?.snapshot);
    } catch (error) {
      if (!isMissing(error)) return passOver(path, error);
      forgetShard(path);
      await snapshots.drop(path, known?.snapshot);
    }
  }

  function takeIn(path: string, content: ShardContent) {
    if (content.isAppended) records.extendShard(path, content.records, content.unreadIds);
    else records.setShard(path, content.records, content.unreadIds);
    const snapshot = content.isAppended ? states.get(path)?.snapshot : undefined;
    states.set(path, snapshot ? { ...content.state, snapshot } : content.state);
  }

  function takeInBatch(
    shards: { path: string; content: ShardContent }[],
    facts: RecordFacts | Promise<RecordFacts>,
  ) {
    textIndex.addWithFacts(facts, () => {
      for (const { path, content } of shards) {
        // It was read by itself since, and what came last may be missing here.
        if (states.has(path)) noteWrite(path);
        takeIn(path, content);
      }
    });
  }

  /**
   * Fills the indexes at once: this thread has time for it while workers read the next batch, and nobody waits for it
   * later.
   */
  function takeInWhole(shards: { path: string; content: ShardContent }[], facts: Promise<RecordFacts>) {
    takeInBatch(shards, facts);
    return records.prepare();
  }

  /** One shard that cannot be read must not cost the user all the others. What was known of it stays. */
  function passOver(path: string, error: unknown) {
    noteWrite(path);
    storeLog.warn(`Passing over a shard that cannot be read, ${path}:`, error);
    unreadable.tell(path);
  }

  async function findUnread(listed: readonly string[], { isFirst }: { isFirst: boolean }): Promise<string[]> {
    const unread = await filterInSlices(listed, (path) => !states.has(path), { pauseMs: 0 });
    if (isFirst && listed.length - unread.length < states.size) await forgetUnlisted(listed);
    return unread;
  }

  /** A folder may have become a link since a snapshot was written: its files are there, but no part of the store. */
  async function forgetUnlisted(listed: readonly string[]) {
    const paths = new Set(listed);
    for (const [path, { snapshot }] of states) {
      if (paths.has(path)) continue;
      forgetShard(path);
      if (snapshot) await snapshots.remove(snapshot);
    }
  }

  function forgetShard(path: string) {
    states.delete(path);
    records.removeShard(path);
  }

  /** The records outlast a power cut once this has resolved; those of a bulk import do after `flush`. */
  async function append(path: string, entries: readonly StoredEntry[], { isFlushed = true } = {}) {
    const writtenPath = await appendShardLines(path, entries, { isFlushed });
    noteWrite(writtenPath);
    if (!isFlushed) unflushedShards.add(writtenPath);
  }

  async function flush(): Promise<void> {
    const paths = [...unflushedShards];
    unflushedShards.clear();
    await Promise.all(paths.map(flushFile));
  }

  /** Changes or drops lines of a shard; answers whether any line was. */
  async function rewrite(path: string, edit: LineEdit, options?: RewriteOptions): Promise<boolean> {
    const isChanged = await rewriteShard(path, edit, options);
    if (isChanged) {
      // After two rewrites the new file can have the old one's inode, and would pass for that one with lines appended.
      const snapshot = states.get(path)?.snapshot;
      states.delete(path);
      // No later look at the folders comes upon a file that is gone.
      if (options?.goesWhenEmpty && !existsSync(path)) forgetShard(path);
      noteWrite(path);
      await snapshots.drop(path, snapshot);
    }
    return isChanged;
  }

  /** For code that writes shards by itself: the next use reads this shard, or looks at every one. */
  function expectChanges(path?: string) {
    if (path === undefined) announcedChanges += 1;
    else noteWrite(path);
  }

  return {
    basePath,
    read: prepared(read),
    current: prepared(current),
    /** Like `current`, for whoever looks up conversations alone: the ids of a large store take longer than all of these. */
    grouped: prepared(current, (found) => found.indexBy(createExchangeIndex).prepare()),
    recent: prepared(recent),
    /**
     * Like `recent`, with indexes that may still have to be filled. A search looks up few ids, and often none; before
     * it does, it calls `prepare` itself.
     */
    searched: recent,
    readParts: textIndex.readParts,
    readKnown: textIndex.readKnown,
    append,
    flush,
    rewrite,
    expectChanges,
    onUnreadable: unreadable.listen,
    /** Whether memories may be missing from what was read. */
    hasUnreadable: unreadable.hasCome,
  };
}

/** Tells a listener of the first event only, also when it came before the listener. */
function createFirstNotice() {
  let first: string | undefined;
  let listener: ((path: string) => void) | undefined;
  return {
    tell(path: string) {
      if (first !== undefined) return;
      first = path;
      listener?.(path);
    },
    listen(added: (path: string) => void) {
      listener = added;
      if (first !== undefined) added(first);
    },
    hasCome: () => first !== undefined,
  };
}
