/*
 * Decides from the page list alone whether a reflection is due and which pages it reads. Pages
 * without an id or a time are dropped, then reflections are separated from ordinary entries. The
 * waiting rules run first, and only when they pass do the lenses take their picks in a fixed
 * order. Nothing is stored here: the time and `readPageIds` of earlier reflections are the memory
 * from one night to the next.
 */
import type { NotebookPageMeta } from '#shared/notebook/notebook.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isNewSince } from '#shared/values/recorded-times.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { isReflection, newestPagesFirst } from './journal.js';

export type ReflectionDecision =
  | { skip: string }
  | {
      selected: { page: NotebookPageMeta; lens: Lens }[];
      /** 1 for a reflection on days, 2 for one that has read another reflection. */
      newDepth: number;
    };

type Lens = 'oldest-unreflected' | 'echo' | 'anniversary' | 'recent';

const REFLECTION_MIN_TOTAL_ENTRIES = 10;
const REFLECTION_MIN_DAYS_BETWEEN = 7;
const REFLECTION_MIN_NEW_ENTRIES = 5;
/**
 * Three unread, one echo, two anniversaries and the latest add up to exactly this.
 */
const REFLECTION_MAX_SELECTION = 7;
const MIN_SELECTION = 3;
/** Deeper ones would be about nothing but themselves. */
const MAX_DEPTH = 2;
const ANNIVERSARY_DAYS = 3;

/** Chooses what Lumora reads again tonight, or tells why she does not. The journal itself shows when she last did. */
export function selectReflectionEntries(pages: unknown, nowMs: number): ReflectionDecision {
  const entries = listOf(pages).filter((page) => {
    const { id, createdAt } = recordOf(page);
    return id && createdAt;
  }) as NotebookPageMeta[];
  if (entries.length < REFLECTION_MIN_TOTAL_ENTRIES) {
    return { skip: `journal too small (${entries.length}/${REFLECTION_MIN_TOTAL_ENTRIES} entries)` };
  }
  const reflections = entries.filter(isReflection);
  const primaries = entries.filter((entry) => !isReflection(entry));
  const reason = findReasonToWait(reflections, primaries, nowMs);
  if (reason) return { skip: reason };

  const selected = pickEntries(reflections, primaries, new Date(nowMs));
  if (selected.length < MIN_SELECTION) {
    return { skip: `selection too thin (${selected.length} candidates)` };
  }
  // The selection is not empty here, so `Math.max` has values. Ordinary entries have depth 0,
  // which gives 1; an echo of depth 1 gives 2.
  return { selected, newDepth: 1 + Math.max(...selected.map(({ page }) => depthOf(page))) };
}

function findReasonToWait(
  reflections: NotebookPageMeta[],
  primaries: NotebookPageMeta[],
  nowMs: number,
): string | undefined {
  // One of a time to come, left by a clock that was wrong, would hold back all others until then.
  const times = reflections
    .map(({ createdAt }) => Date.parse(createdAt) || 0)
    .filter((time) => time <= nowMs);
  // With no reflection in the past there is nothing to wait for.
  if (times.length === 0) return undefined;
  const lastMs = Math.max(...times);
  const days = (nowMs - lastMs) / DAY_MS;
  if (days < REFLECTION_MIN_DAYS_BETWEEN) {
    return `last reflection ${days.toFixed(1)}d ago (interval ${REFLECTION_MIN_DAYS_BETWEEN}d)`;
  }
  const newCount = primaries.filter(({ createdAt }) =>
    isNewSince(Date.parse(createdAt), lastMs, nowMs),
  ).length;
  return newCount < REFLECTION_MIN_NEW_ENTRIES
    ? `only ${newCount}/${REFLECTION_MIN_NEW_ENTRIES} new entries since last reflection`
    : undefined;
}

/**
 * The order of the lenses matters: a page keeps the lens that picks it first, and later ones pass
 * over it.
 */
function pickEntries(reflections: NotebookPageMeta[], primaries: NotebookPageMeta[], today: Date) {
  const selected: { page: NotebookPageMeta; lens: Lens }[] = [];
  // Returns true only if the page was added. Duplicates are found by object identity, so the lists
  // must share the same page objects.
  const pick = (page: NotebookPageMeta | undefined, lens: Lens) => {
    const isFree = selected.length < REFLECTION_MAX_SELECTION && !selected.some((each) => each.page === page);
    if (page && isFree) selected.push({ page, lens });
    return Boolean(page) && isFree;
  };
  const read = new Set(reflections.flatMap(({ readPageIds }) => listOf(readPageIds)));
  const newest = newestPagesFirst(primaries);
  const oldest = newest.toReversed();
  const unread = (page: NotebookPageMeta) => !read.has(page.id);

  // Filters before it slices, so pages already read do not use up the three places.
  for (const page of oldest.filter(unread).slice(0, 3)) pick(page, 'oldest-unreflected');
  const echoes = reflections.filter((page) => depthOf(page) < MAX_DEPTH && unread(page));
  // The oldest unread reflection; with none, `at(-1)` is undefined and `pick` ignores it.
  pick(newestPagesFirst(echoes).at(-1), 'echo');
  let anniversaries = 0;
  for (const page of oldest) {
    // `pick` comes last, so a page that was already chosen does not count towards the two.
    if (anniversaries < 2 && isAnniversary(page, today) && pick(page, 'anniversary')) anniversaries += 1;
  }
  pick(newest[0], 'recent');
  // Fills up to five with the next newest pages when the lenses found fewer.
  for (const page of newest) if (selected.length < 5) pick(page, 'recent');
  return selected;
}

/** Written around this day of another month. */
function isAnniversary({ createdAt }: NotebookPageMeta, today: Date): boolean {
  const date = new Date(createdAt);
  const isThisMonth = date.getMonth() === today.getMonth() && date.getFullYear() === today.getFullYear();
  const distance = Math.abs(date.getDate() - today.getDate());
  // Measures across the end of a month as well: the 30th and the 2nd are 28 apart, and 31 - 28 = 3
  // is near enough. The same month of another year counts. An unreadable date gives NaN, which
  // fails the comparison.
  return !isThisMonth && Math.min(distance, 31 - distance) <= ANNIVERSARY_DAYS;
}

function depthOf(page: NotebookPageMeta): number {
  if (!isReflection(page)) return 0;
  // A reflection whose depth is missing or 0 counts as one on ordinary days.
  return typeof page.depth === 'number' && page.depth ? page.depth : 1;
}
