import type { AnswerSharing } from '#shared/memory/answer-sharing.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { FOR_USER } from '#store/privacy/marked-record.js';
import { findTurnMemories } from './turns-of-canvas.js';

type Memories = Parameters<typeof findTurnMemories>[0] & Pick<MemoryManager, 'removeTagsBatch'>;

/** Keeps an answer of a canvas from programs outside, with its question, or shares it again. False where memory has none such. */
export async function shareAnswer(
  memoryManager: Memories,
  { graphId, turnId, isShared }: AnswerSharing,
): Promise<boolean> {
  const memories = await findTurnMemories(memoryManager, graphId, [turnId]);
  const changes = memories.map(({ id }) => ({ id, tag: FOR_USER }));
  await (isShared ? memoryManager.removeTagsBatch(changes) : memoryManager.addTagsBatch(changes));
  return memories.length > 0;
}
