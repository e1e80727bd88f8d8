import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJsonLines } from '#base/files/json-lines.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { graphMark } from '#store/privacy/marked-record.js';
import { conversationOf } from '#store/records/search-indexes.js';

type Memories = Pick<
  MemoryManager,
  'addTagsBatch' | 'baseMemoryPath' | 'getConversation' | 'getMemory' | 'loadGraphDefinition'
>;

/**
 * A project may show chats of other services, which lie in memory without it. One record of each names the project, and by
 * that the whole chat is as private as the project, with all that a later import adds. Deleting the project spares them.
 */
export async function markImportedChats(project: ProjectEntry, memoryManager: Memories): Promise<void> {
  const { id: projectId, isPrivate, originalFile, conversationId } = project;
  if (!isPrivate || !(originalFile || conversationId)) return;
  const tag = graphMark(projectId);
  const unmarked = new Set<string>();
  const seen = new Set<string>();
  for (const id of await listMessages(project, memoryManager)) {
    const memory = await memoryManager.getMemory(id);
    if (!memory) continue;
    const conversation = conversationOf(memory);
    if (conversation && seen.has(conversation)) continue;
    if (conversation) seen.add(conversation);
    const records = conversation ? await memoryManager.getConversation(conversation) : [memory];
    if (!records.some(({ tags }) => tags?.includes(tag))) unmarked.add(memory.id);
  }
  if (unmarked.size > 0) await memoryManager.addTagsBatch(Array.from(unmarked, (id) => ({ id, tag })));
}

/** Those of the canvas, and of the file that it was made from: the user may have removed them from the canvas. */
async function listMessages(
  { source, originalFile, conversationId, primaryGraphId }: ProjectEntry,
  memoryManager: Memories,
): Promise<Set<string>> {
  const graph = primaryGraphId ? recordOf(await memoryManager.loadGraphDefinition(primaryGraphId)) : {};
  const messages: unknown[] = listOf(graph.nodes);
  if (conversationId) messages.push(...(await memoryManager.getConversation(conversationId)));
  if (source && originalFile) {
    const folder = join(memoryManager.baseMemoryPath, source);
    const slices = createWorkSlices();
    for (const subfolder of await readdir(folder).catch(() => [])) {
      const text = await readIfPresent(join(folder, subfolder, originalFile)).catch(() => null);
      for (const line of text?.split('\n') ?? []) {
        if (slices.isOver()) await slices.next();
        messages.push(...parseJsonLines(line));
      }
    }
  }
  return new Set(messages.filter(isRecord).flatMap(({ id }) => textOf(id) || []));
}
