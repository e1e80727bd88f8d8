import type { AnswerSharing } from '#shared/memory/answer-sharing.js';
import { readSide } from '#store/exchanges/group-exchanges.js';
import { holdsText } from '#store/exchanges/holds-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { FOR_USER } from '#store/privacy/marked-record.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';

type Memories = Pick<MemoryManager, 'addTag' | 'getConversation' | 'removeTag'>;

/**
 * Keeps an answer of a canvas from programs outside, with its question, or shares it again. False where memory has none
 * such. Of several equal ones, `timestamp` tells which was meant.
 */
export async function shareAnswer(
  memoryManager: Memories,
  { graphId, answer, timestamp, isShared }: AnswerSharing,
): Promise<boolean> {
  const records = await memoryManager.getConversation(graphId);
  const timeMs = Date.parse(timestamp ?? '') || Date.now();
  const distance = (record: StoredEntry) => Math.abs(timeOf(record) - timeMs);
  const [record] = records
    .filter((each) => holdsText(readSide(each, 'assistant'), answer))
    .sort((a, b) => distance(a) - distance(b));
  if (!record) return false;
  await (isShared ? memoryManager.removeTag(record.id, FOR_USER) : memoryManager.addTag(record.id, FOR_USER));
  return true;
}
