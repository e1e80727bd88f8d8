import { filterInSlices } from '#base/processes/work-slices.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { ARCHIVED_TAG, isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { ARCHIVED_AT_PREFIX } from './archived-purge.js';

export const REASON_PREFIX = 'dream:reason:';
/** Why a memory is in the archive that the user has deleted. */
export const DELETED_REASON = 'deleted';
/** Of a memory that was looked at and is kept: the nightly run passes it over from then on. */
export const REVIEWED_TAG = 'dream:reviewed';

/** What lies in the archive, an exchange as one memory. The links that lie there too say nothing. */
export async function listArchived(
  memoryManager: Pick<MemoryManager, 'getExchanges' | 'getMemories'>,
): Promise<StoredEntry[]> {
  const archived = await filterInSlices(
    await memoryManager.getMemories({ withDeleted: true }),
    (entry) => isArchived(entry) && entry.type !== 'related_edge',
    { pauseMs: 0 },
  );
  return (await memoryManager.getExchanges()).listWhole(archived);
}

/** Brings memories back from the archive; answers how many came. Only within `changeArchive`. */
export async function restoreArchived(
  memoryManager: Pick<MemoryManager, 'addTagsBatch' | 'getExchanges' | 'getMemories' | 'removeTagsBatch'>,
  ids: readonly unknown[],
): Promise<number> {
  const listed = new Set(ids);
  const exchanges = await memoryManager.getExchanges();
  const memories = (await memoryManager.getMemories({ withDeleted: true })).filter(({ id }) =>
    listed.has(id),
  );
  const archived = memories.filter(isArchived);
  // Earlier versions have archived single records of an exchange.
  const entries = memories.flatMap((memory) => exchanges.find(memory).records);
  // First, or a run that begins in between would archive them again.
  await memoryManager.addTagsBatch(archived.map(({ id }) => ({ id, tag: REVIEWED_TAG })));
  // The stamp goes too, so that a memory which is archived again gets its full time of grace.
  const changes = entries.flatMap(({ id, tags = [] }) =>
    tags.filter(isArchiveTag).map((tag) => ({ id, tag })),
  );
  await memoryManager.removeTagsBatch(changes);
  return archived.length;
}

function isArchiveTag(tag: string): boolean {
  return tag === ARCHIVED_TAG || tag.startsWith(REASON_PREFIX) || tag.startsWith(ARCHIVED_AT_PREFIX);
}
