import type { MemoryManager } from '#store/memory-manager.js';

type Memory = Pick<MemoryManager, 'addTagsBatch' | 'getConversation' | 'removeTagsBatch'>;

const TITLE_TAG = 'title:';

/** Has all that was said in a conversation bear its present title: by that it is found, and models are told of it. */
export async function retitleConversation(memoryManager: Memory, id: string, title: string): Promise<void> {
  const present = TITLE_TAG + title;
  const former = (await memoryManager.getConversation(id)).flatMap(({ id, tags = [] }) =>
    tags.filter((tag) => tag.startsWith(TITLE_TAG) && tag !== present).map((tag) => ({ id, tag })),
  );
  if (former.length === 0) return;
  await memoryManager.addTagsBatch(former.map(({ id }) => ({ id, tag: present })));
  await memoryManager.removeTagsBatch(former);
}
