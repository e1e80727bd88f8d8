import { DAY_MS } from '#base/clock/clock.js';
import { BACKGROUND_PAUSE_MS, createWorkSlices } from '#base/processes/work-slices.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { parseRecord } from '#store/records/parse-record.js';
import type { AgeRange } from './consolidation-options.js';

export const CONSOLIDATION_TAG = 'consolidation';
export const COVERAGE_REASON = 'consolidated_summary';

/** The memories of one type from one month. */
export type MemoryGroup = {
  /** Such as `2025-03:conversation`. */
  key: string;
  /** In the order of the store. */
  entries: StoredEntry[];
  /** Those that no memo sums up yet. */
  uncovered: StoredEntry[];
};

/** What was derived from others, or is no text that was said or read. */
const SKIP_CONSOLIDATION_TYPES = new Set([
  'memo',
  'consolidation_memo',
  'conversation_summary',
  'daily_insight',
  'self_note',
  'reflection',
  'keystone',
  'identity_profile',
  'project_metadata',
]);

/** Earlier versions stored a memo also when no model had answered. It sums nothing up. */
const EMPTY_MEMO = /^Consolidated memo for .+ \(fallback\)/;

/** The groups come in the order in which they first occur in the store. */
export async function findGroups(memories: readonly StoredEntry[], ages: AgeRange, nowMs = Date.now()) {
  const covered = await findCovered(memories);
  const newestMs = nowMs - ages.olderThanDays * DAY_MS;
  const oldestMs = ages.newerThanDays === undefined ? -Infinity : nowMs - ages.newerThanDays * DAY_MS;
  const groups = new Map<string, MemoryGroup>();
  let eligibleCount = 0;
  let deferredCount = 0;

  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const timeMs = Date.parse(entry.timestamp ?? '');
    if (timeMs > newestMs) deferredCount += 1;
    if (!(timeMs <= newestMs && timeMs >= oldestMs) || !isRawContent(entry)) continue;
    eligibleCount += 1;
    const key = `${new Date(timeMs).toISOString().slice(0, 7)}:${entry.type}`;
    const group = groups.get(key) ?? { key, entries: [], uncovered: [] };
    groups.set(key, group);
    group.entries.push(entry);
    if (!covered.has(entry.id)) group.uncovered.push(entry);
  }
  return { groups: [...groups.values()], eligibleCount, deferredCount, coveredCount: covered.size };
}

/** What went to the archive as worthless must not come back in a memo. */
function isRawContent(entry: StoredEntry): boolean {
  const type = entry.type.toLowerCase();
  return !type.startsWith('related_') && !SKIP_CONSOLIDATION_TYPES.has(type) && !isArchived(entry);
}

/** The ids of the memories that a memo sums up. */
async function findCovered(memories: readonly StoredEntry[]): Promise<Set<string>> {
  const covered = new Set<string>();
  const emptyMemos = new Set<string>();
  const links: { fromId: string; toId: string }[] = [];
  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  for (const { id, type, content, tags, data } of memories) {
    if (slices.isOver()) await slices.next();
    if (!tags?.includes(CONSOLIDATION_TAG)) continue;
    if (type === 'memo') {
      if (EMPTY_MEMO.test(content)) emptyMemos.add(id);
      for (const coveredId of listOf(data?.coveredIds)) covered.add(String(coveredId));
    } else if (type === 'related_edge') {
      const { fromId, toId, reason } = parseRecord(content) ?? {};
      if (reason === COVERAGE_REASON) links.push({ fromId: textOf(fromId), toId: textOf(toId) });
    }
  }
  for (const { fromId, toId } of links) if (!emptyMemos.has(fromId)) covered.add(toId);
  return covered;
}
