import { readSide } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { FOR_USER } from '#store/privacy/marked-record.js';

type Memories = Pick<MemoryManager, 'addTag' | 'getConversation' | 'removeTag'>;

const START_LENGTH = 100;

/**
 * Keeps an answer of a canvas from programs outside, with its question, or shares it again. False where memory has none
 * such.
 */
export async function shareAnswer(
  memoryManager: Memories,
  { graphId, answer, isShared }: { graphId: string; answer: string; isShared: boolean },
): Promise<boolean> {
  const startOf = (text: string) => text.trim().slice(0, START_LENGTH);
  const records = await memoryManager.getConversation(graphId);
  const record = records.findLast((each) => startOf(readSide(each, 'assistant')) === startOf(answer));
  if (!record) return false;
  await (isShared ? memoryManager.removeTag(record.id, FOR_USER) : memoryManager.addTag(record.id, FOR_USER));
  return true;
}
