import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import type { AsyncQuery } from '#shared/chat/async-query.js';
import { DAY_MS } from '#shared/values/durations.js';
import { findOldestKept } from '#shared/values/recorded-times.js';
import { isRecord } from '#shared/values/unknown-values.js';

const MAX_IN_MEMORY = 100;
const MEMORY_TTL_MS = DAY_MS;
const DISK_TTL_MS = 7 * DAY_MS;

const QUERY_ID = /^\w+$/;

type StoreOptions = {
  folder: string;
  /** All profiles have their questions in one folder. */
  isOwn: (query: AsyncQuery) => boolean;
  clock: Clock;
  debugLog: DebugLog;
};

/** Questions in memory, and each in a file of its own by which it outlives the run. */
export function createAsyncQueryStore({ folder, isOwn, clock, debugLog }: StoreOptions) {
  const queries = new Map<string, AsyncQuery>();
  const deletedIds = new Set<string>();
  const startedAtMs = clock.now();

  const openFile = (queryId: string) =>
    createJsonFile<AsyncQuery | null>({
      path: join(folder, `${queryId}.json`),
      parse(value) {
        if (!isRecord(value) || !value.status) throw new Error('Not a question');
        // Only this store writes there.
        return value as AsyncQuery;
      },
      empty: () => null,
      mode: 0o600,
    });

  /** Never rejects: what is in memory counts. A question that was deleted meanwhile stays deleted. */
  async function save(query: AsyncQuery): Promise<void> {
    const { queryId } = query;
    try {
      await openFile(queryId).update(() => (deletedIds.has(queryId) ? null : query));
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
    const onDisk = (await listQueryIds()).filter((queryId) => !queries.has(queryId));
    const read = await Promise.all(onDisk.map(readFile));
    return [...queries.values(), ...read.filter((query) => query !== undefined)];
  }

  async function remove(queryId: string): Promise<void> {
    queries.delete(queryId);
    if (!QUERY_ID.test(queryId)) return;
    deletedIds.add(queryId);
    await openFile(queryId).remove();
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
    const changes = new Map<string, number>();
    for (const queryId of await listQueryIds()) {
      const stats = await stat(openFile(queryId).path).catch(() => null);
      if (stats) changes.set(queryId, stats.mtimeMs);
    }
    const oldestMs = findOldestKept(DISK_TTL_MS, changes.values(), clock.now());
    for (const [queryId, changedMs] of changes) {
      // Whatever keeps a file from being deleted, the next question tries again.
      if (changedMs < oldestMs) {
        await openFile(queryId)
          .remove()
          .catch(() => {});
      }
    }
  }

  const listQueryIds = () => listIds(folder, (name) => QUERY_ID.test(name)).catch(() => []);

  /** Undefined for a file that is missing, damaged or another profile's. */
  async function readFile(queryId: string): Promise<AsyncQuery | undefined> {
    const query = await openFile(queryId)
      .read()
      .catch(() => null);
    return query && isOwn(query) ? closeInterrupted(query) : undefined;
  }

  /** Nobody works any more on what an earlier run has left unfinished. */
  function closeInterrupted(query: AsyncQuery): AsyncQuery {
    const isOpen = query.status === 'queued' || query.status === 'running';
    if (!isOpen || Date.parse(query.createdAt) >= startedAtMs) return query;
    return { ...query, status: 'error', error: 'Interrupted' };
  }

  return { add, save, find, list, remove, isDeleted: (queryId: string) => deletedIds.has(queryId) };
}
