import { filterInSlices } from '#base/processes/work-slices.js';
import type { MemoryManager } from '#store/memory-manager.js';

/**
 * Those of these memories that are still there. To be asked before a model reads them, and again before its text is stored:
 * meanwhile the user goes on deleting, and what is gone must not go on in a summary or a proposal.
 */
export async function leaveOutDeleted<Item extends { id: string }>(
  memoryManager: Pick<MemoryManager, 'getMemories'>,
  items: readonly Item[],
  /** With what lies in the archive and can come back. */
  options?: { withDeleted: boolean },
): Promise<Item[]> {
  const ids = new Set(items.map(({ id }) => id));
  const isAsked = ({ id }: { id: string }) => ids.has(id);
  const found = await filterInSlices(await memoryManager.getMemories(options), isAsked, { pauseMs: 0 });
  const remaining = new Set(found.map(({ id }) => id));
  return items.filter(({ id }) => remaining.has(id));
}

/** Whether some of these memories are gone by now: then a text that was written about all of them must not be stored. */
export async function isAnyDeleted(
  memoryManager: Pick<MemoryManager, 'getMemories'>,
  items: readonly { id: string }[],
): Promise<boolean> {
  return (await leaveOutDeleted(memoryManager, items)).length < items.length;
}
