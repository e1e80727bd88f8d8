import { useAnswer } from '#lib/server/use-answer.js';
import type { KeystoneList } from '#shared/memory/keystones.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import type { TimelineListing } from '#shared/profile/timeline.js';

/** How much there is to write a profile from. What cannot be counted is missing, which is not the same as none. */
export function useSourceCounts() {
  return {
    memories: useAnswer<MemoryStats>('/api/memory-info').data?.liveEntries,
    keystones: useAnswer<KeystoneList>('/api/keystone2/list?scope=global').data?.approved.length,
    events: useAnswer<TimelineListing>('/api/timeline/events').data?.events.length,
  };
}
