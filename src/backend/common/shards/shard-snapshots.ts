import { randomBytes } from 'node:crypto';
import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { storeLog } from '../store-log.js';
import { runStoreJob } from '../workers/store-workers.js';

export type ShardSnapshots = ReturnType<typeof createShardSnapshots>;

const ENDING = '.bin';
/**
 * Snapshots are written anew only when no shard has changed for so long: a night's work changes thousands of them,
 * one after the other.
 */
const QUIET_MS = 60_000;

/**
 * Copies of what workers have read of many shards, with the index of their words: a start that finds them is ready in a
 * fraction of the time. They lie in the profile's cache folder and can be deleted at any time.
 */
export function createShardSnapshots({ basePath }: { basePath: string }) {
  const folder = join(dirname(basePath), 'cache', 'memories');
  const shardsOf = new Map<string, readonly string[]>();
  /** The snapshots that held shards which have changed since. For all other shards, the caller of `drop` names it. */
  const snapshotOfChanged = new Map<string, string>();
  const dropped = new Map<string, Promise<void>>();
  /** Still to be written for the first time, as soon as their words are known. */
  const unsaved = new Set<string>();
  let renewal: NodeJS.Timeout | undefined;

  async function list(): Promise<string[]> {
    const names = await readdir(folder).catch(() => []);
    return names.filter((name) => name.endsWith(ENDING)).map((name) => join(folder, name));
  }

  function newPath(): string {
    const snapshot = join(folder, `${randomBytes(6).toString('hex')}${ENDING}`);
    unsaved.add(snapshot);
    return snapshot;
  }

  function note(snapshot: string, shards: readonly string[]) {
    shardsOf.set(snapshot, shards);
  }

  /** Called when lines of a shard are changed or gone: nothing of a deleted memory may live on in a copy. */
  async function drop(shard: string, snapshot = snapshotOfChanged.get(shard)): Promise<void> {
    if (!snapshot) return;
    snapshotOfChanged.set(shard, snapshot);
    planRenewal();
    const removal = dropped.get(snapshot) ?? remove(snapshot);
    dropped.set(snapshot, removal);
    await removal;
  }

  function planRenewal() {
    clearTimeout(renewal);
    renewal = setTimeout(renew, QUIET_MS).unref();
  }

  async function renew() {
    for (const snapshot of [...dropped.keys()].filter((each) => !unsaved.has(each))) {
      dropped.delete(snapshot);
      await runStoreJob('renewSnapshot', [basePath, snapshot, ...shardsOf.get(snapshot)!]);
      await noteSaved(snapshot);
    }
  }

  /** To be called when a snapshot was written: one of its shards may have changed meanwhile. */
  async function noteSaved(snapshot: string): Promise<void> {
    unsaved.delete(snapshot);
    if (!dropped.has(snapshot)) return;
    planRenewal();
    await remove(snapshot);
  }

  return { list, newPath, note, noteSaved, drop, remove };
}

async function remove(snapshot: string): Promise<void> {
  try {
    // Virus scanners may hold a file for a moment; only the recursive way waits for them.
    await rm(snapshot, { force: true, recursive: true });
  } catch (error) {
    // The next start finds it outdated, and tries again.
    storeLog.warn('A copy of changed memories was not removed:', error);
  }
}
