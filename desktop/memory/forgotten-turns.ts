import { turnOf } from '#shared/memory/turn-tag.js';
import { isArchived } from '#store/records/memory-entry.js';
import { archiveTags } from '../utils/jobs/dream-cycle/quality/archive-memories.js';
import { changeArchive } from './archived-purge.js';
import { DELETED_REASON, restoreArchived } from './restore-archived.js';
import { findShown, findTurnMemories } from './turns-of-canvas.js';

type Memory = Parameters<typeof findTurnMemories>[0] & Parameters<typeof restoreArchived>[0];

type Forgotten = {
  /** The canvas of each deletion. Who deletes an answer and then its question takes back one after the other. */
  deletedOn: string[];
  /** What went to the archive for it. What lay there before does not come back with the nodes. */
  memories: Set<string>;
};

const opened = new WeakMap<Memory, ReturnType<typeof createForgottenTurns>>();

/** Has memory follow what the user deletes on a canvas, and takes back there. One for each store. */
export function openForgottenTurns(memoryManager: Memory) {
  const turns = opened.get(memoryManager) ?? createForgottenTurns(memoryManager);
  opened.set(memoryManager, turns);
  return turns;
}

function createForgottenTurns(memoryManager: Memory) {
  const forgotten = new Map<string, Forgotten>();
  const isDeleted = (turnId: string, graphId: string) =>
    forgotten.get(turnId)?.deletedOn.includes(graphId) ?? false;

  /** Answers whether some of it is remembered still, because a canvas shows it. */
  async function forget(graphId: string, turnIds: readonly string[]): Promise<boolean> {
    for (const id of turnIds) {
      const known = forgotten.get(id) ?? { deletedOn: [], memories: new Set() };
      forgotten.set(id, { ...known, deletedOn: [...known.deletedOn, graphId] });
    }
    return settle(graphId, turnIds);
  }

  /** To be called once more of these turns has become a memory: an answer comes to its end after its question was deleted. */
  async function settle(graphId: string, turnIds: readonly string[]): Promise<boolean> {
    if (!turnIds.some((id) => isDeleted(id, graphId))) return false;
    return changeArchive(async () => {
      const gone = turnIds.filter((id) => isDeleted(id, graphId));
      const memories = await findTurnMemories(memoryManager, graphId, gone);
      const present = memories.filter((memory) => !isArchived(memory));
      const shown = await findShown(memoryManager, present, isDeleted);
      const leaving = present.filter((memory) => !shown.has(memory));
      if (leaving.length > 0) {
        await memoryManager.addTagsBatch(leaving.flatMap(({ id }) => archiveTags(id, DELETED_REASON)));
      }
      for (const memory of leaving) forgotten.get(turnOf(memory) ?? memory.id)?.memories.add(memory.id);
      return shown.size > 0;
    });
  }

  async function remember(graphId: string, turnIds: readonly string[]): Promise<void> {
    await changeArchive(async () => {
      for (const id of turnIds) {
        const deletedOn = forgotten.get(id)?.deletedOn ?? [];
        if (deletedOn.includes(graphId)) deletedOn.splice(deletedOn.indexOf(graphId), 1);
      }
      const back = turnIds.filter((id) => !isDeleted(id, graphId));
      const ids = back.flatMap((id) => [...(forgotten.get(id)?.memories ?? [])]);
      if (ids.length > 0) await restoreArchived(memoryManager, ids);
      for (const id of back) {
        forgotten.get(id)?.memories.clear();
        if (forgotten.get(id)?.deletedOn.length === 0) forgotten.delete(id);
      }
    });
  }

  return { forget, settle, remember };
}
