import { filterInSlices } from '#base/processes/work-slices.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { graphMark, marksOf, projectMark } from '#store/privacy/marked-record.js';
import { type StoredEntry, tagValue } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';

/** The links between memories are none that anybody would count or miss, and keystones have a list of their own. */
const OTHER_TYPES: ReadonlySet<string> = new Set(['keystone', 'related_edge']);

/** What memory keeps of a project: all that was said in it, and what was made from that. An exchange comes once. */
export async function findProjectMemories(
  memoryManager: Pick<MemoryManager, 'getExchanges' | 'getMemories'>,
  { id, primaryGraphId }: Pick<ProjectEntry, 'id'> & { primaryGraphId?: string | null },
): Promise<StoredEntry[]> {
  const marks = new Set([projectMark(id)]);
  if (primaryGraphId) marks.add(graphMark(primaryGraphId));
  const memories = await filterInSlices(
    await memoryManager.getMemories({ withDeleted: true }),
    (entry) => {
      if (OTHER_TYPES.has(entry.type)) return false;
      for (const mark of marksOf(entry)) if (marks.has(mark)) return true;
      // Graph ids come back with names: what names another project was said there.
      const isOfGraph = primaryGraphId && conversationOf(entry) === primaryGraphId;
      return isOfGraph && tagValue(entry.tags, 'project:') === undefined;
    },
    { pauseMs: 0 },
  );
  return (await memoryManager.getExchanges()).pickOnce(memories);
}

/**
 * Has early transcripts name their project, before it is deleted: afterwards nobody could tell that they are as private, and
 * a new project may get its graph's id.
 */
export async function nameProjectOfTalk(
  memoryManager: Pick<MemoryManager, 'addTagsBatch' | 'getConversation'>,
  { id, primaryGraphId }: Pick<ProjectEntry, 'id'> & { primaryGraphId?: string | null },
): Promise<void> {
  const talk = primaryGraphId ? await memoryManager.getConversation(primaryGraphId) : [];
  const unnamed = talk.filter(({ tags }) => tagValue(tags, 'project:') === undefined);
  await memoryManager.addTagsBatch(unnamed.map((entry) => ({ id: entry.id, tag: projectMark(id) })));
}

/** Deletes a memory with every copy of what it says, wherever that lies. Answers how many memories are gone. */
export async function forgetMemory(
  memoryManager: Pick<MemoryManager, 'forgetEntries' | 'getMemories' | 'getMemory'>,
  id: string,
): Promise<number> {
  const memory = await memoryManager.getMemory(id);
  if (!memory) return 0;
  const { content } = memory;
  const same = await filterInSlices(
    await memoryManager.getMemories({ withDeleted: true }),
    (entry) => entry.content === content && entry.type === memory.type,
    { pauseMs: 0 },
  );
  // The first words of a chat with Lumora name its file. Imports would fill a missing one again.
  return memoryManager.forgetEntries(
    same.map((entry) => entry.id),
    { goesWhenEmpty: memory.type === 'lumora_global_conversation' },
  );
}
