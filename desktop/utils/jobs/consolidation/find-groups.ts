import { BACKGROUND_PAUSE_MS, createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { toComparableText } from '#shared/texts/comparable-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { listOf } from '#shared/values/unknown-values.js';
import { isWholeTurn } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { CONSOLIDATION_TAG, type MemoLink, readMemoLink } from '#store/records/memo-links.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import type { AgeRange } from './consolidation-options.js';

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

const LIST_LINE = /^[^\S\r\n\u2028\u2029]*(?:[-*+•·–—・]|\p{Nd}+[.)、])\s*\S/mu;
/** No refusal is so long. */
const MIN_PROSE_LENGTH = 300;

/**
 * Weak models answer "null" or that they cannot help. A memo is a list, as it is asked for, or at least some paragraphs, as
 * others write instead.
 */
export function isMemo(text: string): boolean {
  return LIST_LINE.test(text) || text.trim().length >= MIN_PROSE_LENGTH;
}

/** The groups come in the order in which they first occur in the store. Where somebody waits for them, without a pause. */
export async function findGroups(
  memoryManager: Pick<MemoryManager, 'getExchanges' | 'getMemories'>,
  ages: AgeRange,
  { pauseMs = BACKGROUND_PAUSE_MS } = {},
) {
  const nowMs = Date.now();
  const memories = await memoryManager.getMemories();
  const exchanges = await memoryManager.getExchanges();
  const withTurns = new Set((await filterInSlices(memories, isWholeTurn, { pauseMs })).map(conversationOf));
  /** The messages of a turn that is stored as a whole say nothing more. */
  const isWithinTurn = (entry: StoredEntry) => {
    // Imported conversations have no such turns, and it takes seconds to look for those of thousands.
    if (isWholeTurn(entry) || !withTurns.has(conversationOf(entry))) return false;
    const [first] = exchanges.find(entry).records;
    return first!.id !== entry.id && isWholeTurn(first!);
  };
  const covered = await findCovered(memories, pauseMs);
  const newestMs = nowMs - ages.olderThanDays * DAY_MS;
  const oldestMs = ages.newerThanDays === undefined ? -Infinity : nowMs - ages.newerThanDays * DAY_MS;
  const groups = new Map<string, MemoryGroup>();
  let eligibleCount = 0;
  let deferredCount = 0;

  const slices = createWorkSlices({ pauseMs });
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const timeMs = Date.parse(entry.timestamp ?? '');
    if (timeMs > newestMs) deferredCount += 1;
    if (!(timeMs <= newestMs && timeMs >= oldestMs) || !isRawContent(entry) || isWithinTurn(entry)) continue;
    eligibleCount += 1;
    const key = `${new Date(timeMs).toISOString().slice(0, 7)}:${entry.type}`;
    const group = groups.get(key) ?? { key, entries: [], uncovered: [] };
    groups.set(key, group);
    group.entries.push(entry);
    if (!covered.has(entry.id)) group.uncovered.push(entry);
  }
  return { groups: [...groups.values()], eligibleCount, deferredCount, coveredCount: covered.size };
}

/** Those that are still to be summed up, in the order in which a run takes them: the oldest month first. */
export function listPending(groups: readonly MemoryGroup[]): MemoryGroup[] {
  return groups.filter(({ uncovered }) => uncovered.length > 0).sort((a, b) => (a.key < b.key ? -1 : 1));
}

/** What went to the archive as worthless must not come back in a memo. */
function isRawContent(entry: StoredEntry): boolean {
  const type = entry.type.toLowerCase();
  return !type.startsWith('related_') && !SKIP_CONSOLIDATION_TYPES.has(type) && !isArchived(entry);
}

/**
 * The ids of the memories that a memo sums up. One that is archived or gone, or none at all, sums nothing up; a copy does, as
 * long as the one that was kept says the same.
 */
async function findCovered(memories: readonly StoredEntry[], pauseMs: number): Promise<Set<string>> {
  const covered = new Set<string>();
  const summaryIds = new Set<string>();
  const standingTexts = new Set<string>();
  const archivedMemos: StoredEntry[] = [];
  const links: MemoLink[] = [];
  const addSummary = ({ id, data }: StoredEntry) => {
    summaryIds.add(id);
    for (const coveredId of listOf(data?.coveredIds)) covered.add(String(coveredId));
  };
  const slices = createWorkSlices({ pauseMs });
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const { type, content, tags } = entry;
    if (!tags?.includes(CONSOLIDATION_TAG)) continue;
    const isSummary = type === 'memo' && !EMPTY_MEMO.test(content) && isMemo(content);
    if (isArchived(entry)) {
      if (isSummary) archivedMemos.push(entry);
    } else if (isSummary) {
      standingTexts.add(toComparableText(content));
      addSummary(entry);
    } else {
      const link = readMemoLink(entry);
      if (link) links.push(link);
    }
  }
  for (const memo of archivedMemos) if (standingTexts.has(toComparableText(memo.content))) addSummary(memo);
  for (const { memoId, coveredId } of links) if (summaryIds.has(memoId)) covered.add(coveredId);
  return covered;
}
