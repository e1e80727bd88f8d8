import { DAY_MS } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import type { ArchivePurge } from '#shared/memory/archived-memories.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';

export const ARCHIVED_AT_PREFIX = 'dream:archived-at:';
export const DEFAULT_RETENTION_DAYS = 30;
export const DEFAULT_MAX_PER_RUN = 2000;

type PurgeOptions = {
  /** Only counts. */
  dryRun?: boolean;
  retentionDays?: number;
  maxDeletePerRun?: number;
  nowMs?: number;
};

type PurgeContext = {
  memoryManager: Pick<MemoryManager, 'getMemories' | 'deleteEntriesBatch' | 'addTagsBatch'>;
  debugLog?: DebugLog;
};

const archiveChanges = createWorkQueue();

/**
 * Changes of the archive run one after the other: a memory that is restored while a deletion is under way would
 * otherwise be deleted after all.
 */
export function changeArchive<T>(change: () => Promise<T>): Promise<T> {
  return archiveChanges.run('archive', change);
}

/**
 * Deletes what has stayed in the archive for the retention time, oldest first. The time starts with the first run that
 * meets a memory there, so none goes without the full time of grace.
 */
export async function purgeOldArchived(
  { memoryManager, debugLog }: PurgeContext,
  options: PurgeOptions = {},
): Promise<ArchivePurge> {
  if (!('deleteEntriesBatch' in memoryManager)) {
    throw new Error('purgeOldArchived requires a MemoryManager with getMemories + deleteEntriesBatch');
  }
  const dryRun = options.dryRun === true;
  const retentionDays = Math.max(0, finiteOr(options.retentionDays, DEFAULT_RETENTION_DAYS));
  const maxDeletePerRun = Math.max(1, Math.trunc(finiteOr(options.maxDeletePerRun, DEFAULT_MAX_PER_RUN)));
  const nowMs = finiteOr(options.nowMs, Date.now());

  return changeArchive(async () => {
    const archived = (await memoryManager.getMemories()).filter(isArchived);
    const unstamped = archived.filter(({ tags }) => getArchivedAtMs(tags, nowMs) === null);
    const eligible = archived
      .flatMap((entry) => {
        const archivedAtMs = getArchivedAtMs(entry.tags, nowMs);
        return archivedAtMs !== null && archivedAtMs <= nowMs - retentionDays * DAY_MS
          ? [{ id: entry.id, archivedAtMs }]
          : [];
      })
      .sort((a, b) => a.archivedAtMs - b.archivedAtMs);
    const taken = eligible.slice(0, maxDeletePerRun).map(({ id }) => id);
    const result: ArchivePurge = {
      dryRun,
      archived: archived.length,
      newlyStamped: unstamped.length,
      alreadyStamped: archived.length - unstamped.length,
      eligible: eligible.length,
      capped: eligible.length - taken.length,
      deleted: 0,
      retentionDays,
      maxDeletePerRun,
    };
    if (dryRun) return result;

    const tag = ARCHIVED_AT_PREFIX + new Date(nowMs).toISOString();
    result.newlyStamped = await memoryManager.addTagsBatch(unstamped.map(({ id }) => ({ id, tag })));
    result.deleted = await deleteArchived(memoryManager, taken);
    debugLog?.(
      `[ArchivedPurge] archived=${result.archived} newlyStamped=${result.newlyStamped} eligible=${result.eligible} deleted=${result.deleted} (retention=${retentionDays}d, cap=${maxDeletePerRun})`,
    );
    return result;
  });
}

/** Deletes those of the memories that are in the archive at this moment. Only within `changeArchive`. */
export async function deleteArchived(
  memoryManager: Pick<MemoryManager, 'getMemories' | 'deleteEntriesBatch'>,
  ids: readonly unknown[],
): Promise<number> {
  const wanted = new Set(ids);
  const archived = (await memoryManager.getMemories()).filter(
    (entry: StoredEntry) => wanted.has(entry.id) && isArchived(entry),
  );
  return archived.length > 0 ? memoryManager.deleteEntriesBatch(archived.map(({ id }) => id)) : 0;
}

/**
 * When the retention time of an archived memory began. A stamp that is no date is passed over, and so is one of a time to
 * come, which a clock that was wrong has left.
 */
export function getArchivedAtMs(
  tags: readonly string[] = [],
  nowMs = Number.POSITIVE_INFINITY,
): number | null {
  const times = tags
    .filter((tag) => tag.startsWith(ARCHIVED_AT_PREFIX))
    .map((tag) => Date.parse(tag.slice(ARCHIVED_AT_PREFIX.length)));
  return times.find((time) => time <= nowMs) ?? null;
}

/** Anything else would count as 0 and delete everything at once. */
export function finiteOr(value: unknown, fallback: number): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : fallback;
}
