import type { ProjectEntry } from '#shared/projects/projects.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { graphMark } from '#store/privacy/marked-record.js';
import { conversationOf } from '#store/records/search-indexes.js';

type Memories = Pick<MemoryManager, 'addTag' | 'getConversation' | 'getMemory' | 'loadGraphDefinition'>;

/**
 * A project may show chats of other services, which lie in memory without it. One record of each names the project, and by
 * that the whole chat is as private as the project, with all that a later import adds. Deleting the project spares them.
 */
export async function markImportedChats(
  { id: projectId, isPrivate, originalFile, conversationId, primaryGraphId }: ProjectEntry,
  memoryManager: Memories,
): Promise<void> {
  if (!isPrivate || !primaryGraphId || !(originalFile || conversationId)) return;
  const mark = graphMark(projectId);
  const graph = recordOf(await memoryManager.loadGraphDefinition(primaryGraphId));
  const marked = new Set<string>();
  for (const node of listOf(graph.nodes).filter(isRecord)) {
    // A node made of a message has its id.
    const memory = await memoryManager.getMemory(textOf(node.id));
    const conversation = memory && conversationOf(memory);
    if (!conversation || marked.has(conversation)) continue;
    marked.add(conversation);
    const records = await memoryManager.getConversation(conversation);
    if (!records.some(({ tags }) => tags?.includes(mark))) await memoryManager.addTag(memory.id, mark);
  }
}
