/*
 * Turns stored memories into the short list of dated life events for the phone, leaving out events
 * without content.
 */
import { dayOf } from '#shared/values/local-day.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { isTimelineEvent, readEventDate } from './event-memory.js';

export type PhoneTimelineEvent = { date: string | null; content: string };

/** The life events that the phone shows; empty when the memories cannot be read. */
export async function listTimelineEvents(memoryManager: {
  getMemories(): Promise<readonly Pick<MemoryEntry, 'type' | 'content' | 'tags' | 'timestamp'>[]>;
}): Promise<PhoneTimelineEvent[]> {
  try {
    const memories = await memoryManager.getMemories();
    // A date given by the user may be as coarse as "1999-04"; the day of the record is only the
    // fallback, and null stands for neither.
    return memories
      .filter((entry) => isTimelineEvent(entry) && entry.content)
      .map((entry) => ({
        date: readEventDate(entry) ?? (dayOf(entry.timestamp) || null),
        content: entry.content,
      }));
  } catch {
    // A failed read therefore looks the same to the caller as a timeline without events.
    return [];
  }
}
