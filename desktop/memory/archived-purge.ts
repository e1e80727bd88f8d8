import type { DebugLog } from '#base/debug-log.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import type { ArchivePurge } from '#shared/memory/archived-memories.js';
import { DAY_MS } from '#shared/values/durations.js';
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
  memoryManager: Pick<MemoryManager, 'getExchanges' | 'getMemories' | 'deleteEntriesBatch' | 'addTagsBatch'>;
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
    const exchanges = await memoryManager.getExchanges();
    const gone = (await memoryManager.getMemories({ withDeleted: true })).filter(isArchived);
    // Links go as memories do, but the user neither sees nor counts them.
    const links = gone.filter(isLink);
    const archived = await exchanges.pickOnce(gone.filter((entry) => !isLink(entry)));
    const isUnstamped = ({ tags }: StoredEntry) => getArchivedAtMs(tags, nowMs) === null;
    const unstamped = archived.filter(isUnstamped);
    const listEligible = (entries: readonly StoredEntry[]) =>
      entries
        .flatMap((entry) => {
          const archivedAtMs = getArchivedAtMs(entry.tags, nowMs);
          return archivedAtMs !== null && archivedAtMs <= nowMs - retentionDays * DAY_MS
            ? [{ id: entry.id, archivedAtMs }]
            : [];
        })
        .sort((a, b) => a.archivedAtMs - b.archivedAtMs)
        .map(({ id }) => id);
    const eligible = listEligible(archived);
    const taken = eligible.slice(0, maxDeletePerRun);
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
    const stamp = (entries: readonly StoredEntry[]) =>
      memoryManager.addTagsBatch(entries.map(({ id }) => ({ id, tag })));
    const oldLinks = listEligible(links).slice(0, maxDeletePerRun);
    await stamp(links.filter(isUnstamped));
    await deleteArchived(memoryManager, oldLinks);
    result.newlyStamped = await stamp(unstamped);
    result.deleted = await deleteArchived(memoryManager, taken);
    debugLog?.(
      `[ArchivedPurge] archived=${result.archived} newlyStamped=${result.newlyStamped} eligible=${result.eligible} deleted=${result.deleted} (retention=${retentionDays}d, cap=${maxDeletePerRun})`,
    );
    return result;
  });
}

const isLink = ({ type }: StoredEntry) => type === 'related_edge';

/** Deletes those of the memories that are in the archive at this moment. Only within `changeArchive`. */
async function deleteArchived(
  memoryManager: Pick<MemoryManager, 'getMemories' | 'deleteEntriesBatch'>,
  ids: readonly unknown[],
): Promise<number> {
  const wanted = new Set(ids);
  const archived = (await memoryManager.getMemories({ withDeleted: true })).filter(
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
