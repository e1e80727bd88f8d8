import type { MemoryManager } from '#store/memory-manager.js';

/**
 * For an answer that is still being written: `deleted` is aborted when the user deletes its conversation for good. Else its tools
 * would go on noting what was said there, after all such notes are gone.
 */
export function watchDeletion(
  memoryManager: Pick<MemoryManager, 'onDeleted'>,
  conversationId: string,
): { deleted: AbortSignal; stopWatching: () => void } {
  const deletion = new AbortController();
  const stopWatching = memoryManager.onDeleted(({ ended }) => {
    if (ended?.has(conversationId)) deletion.abort();
  });
  return { deleted: deletion.signal, stopWatching };
}
