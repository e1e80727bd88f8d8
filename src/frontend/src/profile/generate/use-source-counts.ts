import { useAnswer } from '#lib/use-answer.js';
import type { KeystoneList } from '#shared/keystones.js';
import type { MemoryStats } from '#shared/memory-stats.js';
import type { TimelineListing } from '#shared/timeline.js';

/** How much there is to write a profile from. What cannot be counted is missing, which is not the same as none. */
export function useSourceCounts() {
  return {
    memories: useAnswer<MemoryStats>('/api/memory-info').data?.liveEntries,
    keystones: useAnswer<KeystoneList>('/api/keystone2/list?scope=global').data?.approved.length,
    events: useAnswer<TimelineListing>('/api/timeline/events').data?.events.length,
  };
}
