import { turnOf } from '#shared/memory/turn-tag.js';
import { isArchived } from '#store/records/memory-entry.js';
import { archiveTags } from '../utils/jobs/dream-cycle/quality/archive-memories.js';
import { changeArchive } from './archived-purge.js';
import { DELETED_REASON, restoreArchived } from './restore-archived.js';
import { findTurnMemories } from './turns-of-canvas.js';

type Memory = Parameters<typeof findTurnMemories>[0] & Parameters<typeof restoreArchived>[0];

const opened = new WeakMap<Memory, ReturnType<typeof createForgottenTurns>>();

/** Has memory follow what the user deletes on a canvas, and takes back there. One for each store. */
export function openForgottenTurns(memoryManager: Memory) {
  const turns = opened.get(memoryManager) ?? createForgottenTurns(memoryManager);
  opened.set(memoryManager, turns);
  return turns;
}

function createForgottenTurns(memoryManager: Memory) {
  /** With the memories that went to the archive for it. What lay there before does not come back with the nodes. */
  const forgotten = new Map<string, Set<string>>();

  async function forget(graphId: string, turnIds: readonly string[]): Promise<void> {
    for (const id of turnIds) if (!forgotten.has(id)) forgotten.set(id, new Set());
    await settle(graphId, turnIds);
  }

  /** To be called once more of these turns has become a memory: an answer comes to its end after its question was deleted. */
  async function settle(graphId: string, turnIds: readonly string[]): Promise<void> {
    if (!turnIds.some((id) => forgotten.has(id))) return;
    await changeArchive(async () => {
      const gone = turnIds.filter((id) => forgotten.has(id));
      const memories = await findTurnMemories(memoryManager, graphId, gone);
      const leaving = memories.filter((memory) => !isArchived(memory));
      if (leaving.length === 0) return;
      await memoryManager.addTagsBatch(leaving.flatMap(({ id }) => archiveTags(id, DELETED_REASON)));
      for (const memory of leaving) forgotten.get(turnOf(memory) ?? memory.id)?.add(memory.id);
    });
  }

  async function remember(turnIds: readonly string[]): Promise<void> {
    await changeArchive(async () => {
      const ids = turnIds.flatMap((id) => [...(forgotten.get(id) ?? [])]);
      if (ids.length > 0) await restoreArchived(memoryManager, ids);
      for (const id of turnIds) forgotten.delete(id);
    });
  }

  return { forget, settle, remember };
}
