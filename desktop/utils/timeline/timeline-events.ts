/*
 * Turns the stored memories of type `timeline_event` into dated events, in the order they come,
 * and leaves out those without content.
 */
import type { MemoryEntry } from '../../../src/backend/common/memory-entry.js';

export type TimelineEvent = { date: string | null; content: string };

const DATE_TAG = 'timeline-date:';

/** The life events that the phone shows; empty when the memories cannot be read. */
export async function listTimelineEvents(memoryManager: {
  getMemories(): Promise<Pick<MemoryEntry, 'type' | 'content' | 'tags' | 'timestamp'>[]>;
}): Promise<TimelineEvent[]> {
  try {
    const memories = await memoryManager.getMemories();
    return memories
      .filter(({ type, content }) => type === 'timeline_event' && content)
      .map(({ tags, timestamp, content }) => {
        const dateTag = tags?.find((tag) => tag.startsWith(DATE_TAG));
        // The tag `timeline-date:1998-05-01` gives 1998-05-01, whatever the timestamp. Without a
        // tag, 2026-03-01T10:20:30.000Z gives 2026-03-01; without either, the date is null.
        return { date: dateTag?.slice(DATE_TAG.length) ?? (timestamp?.slice(0, 10) || null), content };
      });
  } catch {
    return [];
  }
}
