import type { MemoryEntry } from '../records/memory-entry.js';
import { readAskingAi } from './user-voice.js';

/**
 * A memory as the interface is told it, which names the speakers itself: who has asked, often only another record of the
 * exchange says.
 */
export function tagAsker<Memory extends MemoryEntry>(memory: Memory): Memory {
  const asker = readAskingAi(memory);
  const tag = `actor:${asker}`;
  if (!asker || memory.tags?.includes(tag)) return memory;
  return { ...memory, tags: [tag, ...(memory.tags ?? [])] };
}
