import type { MemoryManager } from '#store/memory-manager.js';
import { ARCHIVED_TAG, isArchived, type MemoryEntry } from '#store/records/memory-entry.js';
import { ARCHIVED_AT_PREFIX } from './archived-purge.js';

export const REASON_PREFIX = 'dream:reason:';
/** Why a memory is in the archive that the user has deleted. */
export const DELETED_REASON = 'deleted';
/** Of a memory that was looked at and is kept: the nightly run passes it over from then on. */
export const REVIEWED_TAG = 'dream:reviewed';

/** Brings memories back from the archive; answers how many came. Only within `changeArchive`. */
export async function restoreArchived(
  memoryManager: Pick<MemoryManager, 'addTagsBatch' | 'getMemories' | 'removeTagsBatch'>,
  ids: readonly unknown[],
): Promise<number> {
  const listed = new Set(ids);
  const entries = (await memoryManager.getMemories()).filter(({ id }) => listed.has(id));
  const archived = entries.filter(isArchived);
  // First, or a run that begins in between would archive them again.
  await memoryManager.addTagsBatch(archived.map(({ id }) => ({ id, tag: REVIEWED_TAG })));
  // The stamp goes too, so that a memory which is archived again gets its full time of grace.
  const changes = entries.flatMap(({ id, tags = [] }) =>
    tags.filter(isArchiveTag).map((tag) => ({ id, tag })),
  );
  await memoryManager.removeTagsBatch(changes);
  return archived.length;
}

/** What was archived for other reasons is still listed in places; this is to be seen in the archive alone. */
export function isDeletedByUser({ tags }: MemoryEntry): boolean {
  return tags?.includes(REASON_PREFIX + DELETED_REASON) ?? false;
}

function isArchiveTag(tag: string): boolean {
  return tag === ARCHIVED_TAG || tag.startsWith(REASON_PREFIX) || tag.startsWith(ARCHIVED_AT_PREFIX);
}
