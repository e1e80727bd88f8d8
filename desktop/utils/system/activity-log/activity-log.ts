/*
 * Keeps a log of API activity as JSON lines in the active profile, and lists, sums up, clears and
 * prunes it. Operations on the file pass through `withFile`, which finds the path and turns any
 * failure into a fallback value. Appending triggers pruning now and then, and the summary is built
 * on the list, so both share its parsing and order.
 */
import { resolve } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLine, parseJsonLines } from '#base/files/json-lines.js';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { ActivityEntry, ActivitySummary } from '#shared/agents/agent-activity.js';
import { DAY_MS } from '#shared/values/durations.js';
import { toDate } from '#shared/values/local-day.js';
import { isAhead } from '#shared/values/recorded-times.js';
import { isRecord } from '#shared/values/unknown-values.js';
import {
  type ActivityInput,
  MAX_AGE_DAYS,
  MAX_ENTRIES,
  selectKeptLines,
  timeOf,
  toActivityEntry,
} from './activity-entry.js';

type ActivityFilter = {
  actor?: string;
  source?: string;
  clientId?: string;
  /** ISO time; earlier entries are left out. */
  since?: string;
  limit?: number;
};

export type ActivityLog = ReturnType<typeof createActivityLog>;

const PRUNE_EVERY_N_APPENDS = 50;
export const DEFAULT_LIST_LIMIT = 500;
/**
 * Above `MAX_ENTRIES`, so that a summary also covers lines added since the last pruning and is not
 * cut at the default for lists.
 */
const SUMMARY_LIMIT = 10_000;

/**
 * The audit trail of what programs asked of the API. No operation rejects: a broken log must not break the request
 * that it records.
 */
export function createActivityLog({
  getProfileDir,
  debugLog = () => {},
}: {
  /** Asked at every operation, so that the log follows the active profile. */
  getProfileDir: () => string | null | undefined;
  debugLog?: DebugLog;
}) {
  // Held in memory, so a new log starts counting at zero whatever the file already holds.
  let appendsSincePrune = 0;

  /** Runs one operation on the file, after all that were asked for before it. */
  async function withFile<T>(failed: T, operation: (path: string) => Promise<T>): Promise<T> {
    try {
      const profileDir = getProfileDir();
      // The `await` is needed: a promise returned without it would reject outside this `try`.
      // `getProfileDir` is called inside it for the same reason.
      return profileDir ? await operation(resolve(profileDir, 'agent-activity.jsonl')) : failed;
    } catch {
      debugLog('[activity-log] operation failed');
      return failed;
    }
  }

  function logActivity(input: ActivityInput): Promise<void> {
    return withFile(undefined, async (path) => {
      await appendJsonLine(path, toActivityEntry(input));
      appendsSincePrune += 1;
      if (appendsSincePrune < PRUNE_EVERY_N_APPENDS) return;
      // Reset before pruning, so that a pruning that fails is tried again after 50 more appends,
      // not at the very next one.
      appendsSincePrune = 0;
      await pruneLog();
    });
  }

  function listActivity(filter: ActivityFilter = {}): Promise<ActivityEntry[]> {
    return withFile([], async (path) => {
      const text = await fileQueue.run(path, () => readIfPresent(path));
      // Only this log writes the file, and it writes whole entries.
      const entries = parseJsonLines(text ?? '').filter(isRecord) as ActivityEntry[];
      // Zero, negative numbers and values that are no number all give the default of 500.
      const limit = typeof filter.limit === 'number' && filter.limit > 0 ? filter.limit : DEFAULT_LIST_LIMIT;
      // Filtering comes before the cut, so the limit counts matching entries and keeps the newest
      // of them.
      return entries
        .filter(createMatcher(filter))
        .sort((a, b) => timeOf(b) - timeOf(a))
        .slice(0, limit);
    });
  }

  async function summarizeActivity(): Promise<ActivitySummary> {
    const entries = await listActivity({ limit: SUMMARY_LIMIT });
    const now = Date.now();
    // Entries dated ahead of the clock are left out; otherwise they would pass as recent.
    const recent = entries.filter((entry) => timeOf(entry) >= now - DAY_MS && !isAhead(timeOf(entry), now));
    return {
      total: entries.length,
      last24hCount: recent.length,
      byActorLast24h: countEach(recent.map(({ actor }) => actor)),
      byClientLast24h: countEach(recent.flatMap(({ clientId }) => clientId ?? [])),
    };
  }

  /** True when the log is gone. */
  function clearActivity(): Promise<boolean> {
    return withFile(false, async (path) => {
      await fileQueue.run(path, () => rm(path, { force: true }));
      appendsSincePrune = 0;
      return true;
    });
  }

  function pruneLog(): Promise<void> {
    return withFile(undefined, (path) =>
      fileQueue.run(path, async () => {
        const lines = ((await readIfPresent(path)) ?? '').split('\n').filter(Boolean);
        const kept = selectKeptLines(lines, Date.now());
        // Leaves the file untouched when no line has to go.
        if (kept.length === lines.length) return;
        // The last line ends with a break too, so that the next append starts on a line of its
        // own.
        await writeFileAtomic(path, kept.map((line) => `${line}\n`).join(''));
        debugLog('[activity-log] pruned');
      }),
    );
  }

  return { logActivity, listActivity, summarizeActivity, clearActivity, pruneLog, MAX_ENTRIES, MAX_AGE_DAYS };
}

function createMatcher({ actor, source, clientId, since }: ActivityFilter) {
  const sinceMs = toDate(since).getTime();
  // An empty or missing filter field matches everything, and so does a `since` that cannot be
  // read.
  return (entry: ActivityEntry) =>
    (!actor || entry.actor === actor) &&
    (!source || entry.source === source) &&
    (!clientId || entry.clientId === clientId) &&
    (Number.isNaN(sinceMs) || timeOf(entry) >= sinceMs);
}

function countEach(names: string[]): Record<string, number> {
  // A `Map` counts names such as `__proto__` like any other, where a plain object would find its
  // prototype. `Object.fromEntries` then defines them as ordinary properties.
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return Object.fromEntries(counts);
}
