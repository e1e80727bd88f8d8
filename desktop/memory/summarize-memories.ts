import { createWorkSlices } from '#base/processes/work-slices.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { listSources } from '#store/shards/list-sources.js';

/** Importers write earlier times where they know none. */
const EARLIEST_TIME_MS = Date.UTC(2000, 0, 1);
const PERSONAL_TAGS = new Set(['identity', 'goal', 'self', 'summary']);
const PERSONAL_TYPES = new Set(['milestone', 'identity_profile']);

/** The archive in figures. */
export async function summarizeMemories(memories: readonly StoredEntry[]): Promise<MemoryStats> {
  const typeCounts = new Map<string, number>();
  const tags = new Set<string>();
  let personalCount = 0;
  let liveCount = 0;
  let startMs = Number.POSITIVE_INFINITY;
  let endMs = Number.NEGATIVE_INFINITY;
  const slices = createWorkSlices();
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    if (entry.type) typeCounts.set(entry.type, (typeCounts.get(entry.type) ?? 0) + 1);
    if (entry.type !== 'related_edge' && !isArchived(entry)) liveCount += 1;
    for (const tag of entry.tags ?? []) tags.add(tag);
    if (PERSONAL_TYPES.has(entry.type) || entry.tags?.some((tag) => PERSONAL_TAGS.has(tag)))
      personalCount += 1;
    const timeMs = Date.parse(entry.timestamp ?? '');
    if (!(timeMs >= EARLIEST_TIME_MS)) continue;
    startMs = Math.min(startMs, timeMs);
    endMs = Math.max(endMs, timeMs);
  }
  const edgeCount = typeCounts.get('related_edge') ?? 0;
  return {
    totalEntries: memories.length,
    contentEntries: memories.length - edgeCount,
    liveEntries: liveCount,
    memoCount: typeCounts.get('memo') ?? 0,
    edgeCount,
    typeCounts: Object.fromEntries(typeCounts),
    uniqueTags: tags.size,
    relevantMemories: Math.max(personalCount, Math.floor((memories.length * 3) / 10)),
    timeRange: { start: toIsoTime(startMs), end: toIsoTime(endMs) },
    sources: listSources(tags),
  };
}

function toIsoTime(timeMs: number): string {
  return Number.isFinite(timeMs) ? new Date(timeMs).toISOString() : 'Unknown';
}
