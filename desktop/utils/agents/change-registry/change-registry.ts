import { type Clock, systemClock } from '#base/clock/clock.js';

/** In place of a subject's id, for details that tell nothing of the user. */
export const ABOUT_NOTHING = '';

type ChangeEvent = { category: string; timestamp: string; detail: unknown };

type CategoryTotals = { lastModified: string; count: number; lastDetail: unknown };

/** Whether what a change is about is there for whoever asks. */
type SubjectFilter = (subjectId: string) => boolean;

export type ChangeRegistry = ReturnType<typeof createChangeRegistry>;

const MAX_HISTORY = 100;

/**
 * What changed in the user's data during this run, so that outside agents know what to read again. In memory only, and
 * never of another profile: a change of profile starts the application anew.
 */
export function createChangeRegistry({ clock = systemClock }: { clock?: Clock } = {}) {
  const changeLog = new Map<string, CategoryTotals & { subjectId?: string }>();
  let changeHistory: (ChangeEvent & { subjectId?: string })[] = [];
  const followers: ((category: string) => void)[] = [];

  /**
   * Never fails, and returns the time under which the change was noted. `subjectId` is that of the project or page at hand:
   * programs outside hear the detail only as long as it is there for them, and never without one.
   */
  function recordChange(category: string, detail?: unknown, subjectId?: string): string {
    const timestamp = new Date(clock.now()).toISOString();
    const lastDetail = detail || null;
    const count = (changeLog.get(category)?.count ?? 0) + 1;
    changeLog.set(category, { lastModified: timestamp, count, lastDetail, subjectId });
    const change = { category, timestamp, detail: lastDetail, subjectId };
    changeHistory = [...changeHistory, change].slice(-MAX_HISTORY);
    for (const onChange of followers) onChange(category);
    return timestamp;
  }

  /**
   * Only what is later than `sinceMs`, oldest first; nothing is later than `NaN`. No categories mean all. The user needs no
   * filter.
   */
  function listChanges(sinceMs: number, categories: readonly string[], isTold?: SubjectFilter) {
    const isAsked = (category: string, time: string) =>
      Date.parse(time) > sinceMs && (categories.length === 0 || categories.includes(category));
    const changes = changeHistory
      .filter(({ category, timestamp }) => isAsked(category, timestamp))
      .map(
        ({ subjectId, ...change }): ChangeEvent =>
          hears(subjectId, isTold) ? change : { ...change, detail: null },
      );
    const summary = Object.entries(summarize(isTold)).filter(([category, { lastModified }]) =>
      isAsked(category, lastModified),
    );
    return { changes, summary: Object.fromEntries(summary) };
  }

  function summarizeChanges(isTold?: SubjectFilter) {
    return { categories: summarize(isTold), totalChanges: changeHistory.length };
  }

  function summarize(isTold?: SubjectFilter): Record<string, CategoryTotals> {
    const totals = Array.from(changeLog, ([category, { subjectId, ...total }]) => [
      category,
      hears(subjectId, isTold) ? total : { ...total, lastDetail: null },
    ]);
    return Object.fromEntries(totals);
  }

  return {
    recordChange,
    /** `onChange` must not throw. */
    followChanges: (onChange: (category: string) => void) => void followers.push(onChange),
    listChanges,
    summarizeChanges,
  };
}

function hears(subjectId: string | undefined, isTold?: SubjectFilter): boolean {
  return !isTold || subjectId === ABOUT_NOTHING || (subjectId !== undefined && isTold(subjectId));
}
