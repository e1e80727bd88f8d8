import { readdir, rm, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { type Clock, DAY_MS } from '../../../../src/backend/base/clock/clock.js';
import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import type { AsyncQuery } from '../../../../src/shared/async-query.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';

const MAX_IN_MEMORY = 100;
const MEMORY_TTL_MS = DAY_MS;
const DISK_TTL_MS = 7 * DAY_MS;

const QUERY_ID = /^\w+$/;

type StoreOptions = { folder: string; clock: Clock; debugLog: DebugLog };

/** Questions in memory, and each in a file of its own by which it outlives the run. */
export function createAsyncQueryStore({ folder, clock, debugLog }: StoreOptions) {
  const queries = new Map<string, AsyncQuery>();
  const deletedIds = new Set<string>();
  const startedAtMs = clock.now();

  const pathOf = (queryId: string) => resolve(folder, `${queryId}.json`);

  /** Never rejects: what is in memory counts. A question that was deleted meanwhile stays deleted. */
  async function save(query: AsyncQuery): Promise<void> {
    const { queryId } = query;
    const text = JSON.stringify(query, null, 2);
    const path = pathOf(queryId);
    try {
      await fileQueue.run(path, async () => {
        if (!deletedIds.has(queryId)) await writeFileAtomic(path, text, { mode: 0o600 });
      });
    } catch {
      debugLog('[async-query] a question could not be written');
    }
  }

  async function add(query: AsyncQuery): Promise<void> {
    forgetOld();
    await deleteOldFiles();
    queries.set(query.queryId, query);
    await save(query);
  }

  async function find(queryId: string): Promise<AsyncQuery | undefined> {
    return queries.get(queryId) ?? (QUERY_ID.test(queryId) ? readFile(queryId) : undefined);
  }

  async function list(): Promise<AsyncQuery[]> {
    const onDisk = (await listIds()).filter((queryId) => !queries.has(queryId));
    const read = await Promise.all(onDisk.map(readFile));
    return [...queries.values(), ...read.filter((query) => query !== undefined)];
  }

  async function remove(queryId: string): Promise<void> {
    queries.delete(queryId);
    if (!QUERY_ID.test(queryId)) return;
    deletedIds.add(queryId);
    const path = pathOf(queryId);
    await fileQueue.run(path, () => rm(path, { force: true }));
  }

  function forgetOld(): void {
    const oldestMs = clock.now() - MEMORY_TTL_MS;
    for (const [queryId, { status, createdAt }] of queries) {
      const isFinished = status === 'complete' || status === 'error';
      if (isFinished && Date.parse(createdAt) < oldestMs) queries.delete(queryId);
    }
    // They come in the order in which they were created.
    for (const queryId of [...queries.keys()].slice(0, -MAX_IN_MEMORY)) queries.delete(queryId);
  }

  async function deleteOldFiles(): Promise<void> {
    const oldestMs = clock.now() - DISK_TTL_MS;
    for (const queryId of await listIds()) {
      const path = pathOf(queryId);
      // Whatever keeps a file from being deleted, the next question tries again.
      await stat(path)
        .then(({ mtimeMs }) => (mtimeMs < oldestMs ? rm(path) : undefined))
        .catch(() => {});
    }
  }

  async function listIds(): Promise<string[]> {
    const names = await readdir(folder).catch(() => []);
    return names.flatMap((name) => name.match(/^(\w+)\.json$/)?.[1] ?? []);
  }

  /** Undefined for a file that is missing or damaged. */
  async function readFile(queryId: string): Promise<AsyncQuery | undefined> {
    try {
      const value: unknown = JSON.parse((await readIfPresent(join(folder, `${queryId}.json`))) ?? 'null');
      // Only this store writes there.
      return isRecord(value) ? closeInterrupted(value as AsyncQuery) : undefined;
    } catch {
      return undefined;
    }
  }

  /** Nobody works any more on what an earlier run has left unfinished. */
  function closeInterrupted(query: AsyncQuery): AsyncQuery {
    const isOpen = query.status === 'queued' || query.status === 'running';
    if (!isOpen || Date.parse(query.createdAt) >= startedAtMs) return query;
    return { ...query, status: 'error', error: 'Interrupted' };
  }

  return { add, save, find, list, remove, isDeleted: (queryId: string) => deletedIds.has(queryId) };
}
