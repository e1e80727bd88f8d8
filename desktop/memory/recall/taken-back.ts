import { turnOf } from '#shared/memory/turn-tag.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { BundleRequest } from '../bundle/pieces.js';
import { threadTag } from '../thread-memory.js';

/**
 * Tells the memories of this very conversation that its present branch does not hold: the answer to the question that is
 * asked again, and all that came of one that the user has changed.
 */
export function createTakenBackTest({
  threadId,
  heldTurns,
}: BundleRequest): (memory: StoredEntry) => boolean {
  if (!threadId || !heldTurns) return () => false;
  const held = new Set(heldTurns);
  return (memory) =>
    (memory.tags?.includes(threadTag(threadId)) ?? false) &&
    // Its brief tells the same, as far as it still holds.
    (memory.type === 'conversation_summary' || !held.has(turnOf(memory) ?? ''));
}
