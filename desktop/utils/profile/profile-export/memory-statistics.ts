import { createWorkSlices } from '#base/processes/work-slices.js';
import { withoutTurn } from '#shared/memory/turn-tag.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { listSources } from '#store/shards/list-sources.js';

/** What a profile rests on. */
export type MemoryStatistics = {
  count: number;
  uniqueTags: number;
  dataSources: string[];
  /** ISO times. */
  start: string;
  end: string;
  sizeKb: number;
  /** From 0.3 to 0.95. */
  confidence: number;
};

/** Importers write earlier times where they know none. */
const EARLIEST_YEAR = 2005;

export async function measureMemories(
  memories: readonly StoredEntry[],
  nowMs: number,
): Promise<MemoryStatistics> {
  const slices = createWorkSlices();
  const earliestMs = new Date(EARLIEST_YEAR, 0, 1).getTime();
  const tags = new Set<string>();
  let startMs = Number.POSITIVE_INFINITY;
  let endMs = Number.NEGATIVE_INFINITY;
  // The brackets of the list that they would be, and the commas: a text of the whole store can be longer than texts may be.
  let size = 2 + Math.max(0, memories.length - 1);
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    for (const tag of withoutTurn(entry.tags) ?? []) tags.add(tag);
    size += JSON.stringify(entry).length;
    const timeMs = entry.timestamp ? Date.parse(entry.timestamp) : nowMs;
    if (timeMs > endMs && timeMs <= nowMs) endMs = timeMs;
    if (timeMs >= earliestMs && timeMs < startMs) startMs = timeMs;
  }
  if (!Number.isFinite(endMs)) endMs = nowMs;
  if (!Number.isFinite(startMs)) startMs = endMs;
  return {
    count: memories.length,
    uniqueTags: tags.size,
    dataSources: listSources(tags),
    start: new Date(startMs).toISOString(),
    end: new Date(endMs).toISOString(),
    sizeKb: Math.round(size / 1024),
    confidence: Math.min(0.95, Math.max(0.3, memories.length / 100)),
  };
}
