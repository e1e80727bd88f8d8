import { type Clock, systemClock } from '../../../../src/backend/base/clock/clock.js';

type ChangeEvent = { category: string; timestamp: string; detail: unknown };

type CategoryTotals = { lastModified: string; count: number; lastDetail: unknown };

export type ChangeRegistry = ReturnType<typeof createChangeRegistry>;

const MAX_HISTORY = 100;

/**
 * What changed in the user's data during this run, so that outside agents know what to read again. In memory only, and
 * never of another profile: a change of profile starts the application anew.
 */
export function createChangeRegistry({ clock = systemClock }: { clock?: Clock } = {}) {
  const changeLog = new Map<string, CategoryTotals>();
  let changeHistory: ChangeEvent[] = [];
  const followers: ((category: string) => void)[] = [];

  /** Never fails, and returns the time under which the change was noted. */
  function recordChange(category: string, detail?: unknown): string {
    const timestamp = new Date(clock.now()).toISOString();
    const lastDetail = detail || null;
    const count = (changeLog.get(category)?.count ?? 0) + 1;
    changeLog.set(category, { lastModified: timestamp, count, lastDetail });
    changeHistory = [...changeHistory, { category, timestamp, detail: lastDetail }].slice(-MAX_HISTORY);
    for (const onChange of followers) onChange(category);
    return timestamp;
  }

  /** Only what is later than `sinceMs`, oldest first; nothing is later than `NaN`. No categories mean all. */
  function listChanges(sinceMs: number, categories: readonly string[] = []) {
    const isAsked = (category: string, time: string) =>
      Date.parse(time) > sinceMs && (categories.length === 0 || categories.includes(category));
    return {
      changes: changeHistory.filter(({ category, timestamp }) => isAsked(category, timestamp)),
      summary: Object.fromEntries(
        [...changeLog].filter(([category, { lastModified }]) => isAsked(category, lastModified)),
      ),
    };
  }

  function summarizeChanges() {
    return { categories: Object.fromEntries(changeLog), totalChanges: changeHistory.length };
  }

  return {
    recordChange,
    /** `onChange` must not throw. */
    followChanges: (onChange: (category: string) => void) => void followers.push(onChange),
    listChanges,
    summarizeChanges,
  };
}
