import { mkdir, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLine, parseJsonLines } from '#base/files/json-lines.js';
import { listNames } from '#base/files/list-names.js';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { UsageEntry, UsageLogFile, UsageSummary } from '#shared/models/usage.js';
import { storeInTime } from '#store/store-in-time.js';
import { createCallNotes } from './call-notes.js';
import { runStartedBy } from './started-by-hand.js';
import { createUsageEntry, parseUsageEntry, type UsageRecord } from './usage-entry.js';
import { summarizeUsage } from './usage-summary.js';

const MONTH_FILE = /^\d{4}-\d{2}\.jsonl$/;
const DEFAULT_LIMIT = 500;
const SUMMARY_LIMIT = 1_000_000;

export type UsageLog = ReturnType<typeof createUsageLog>;

/** ISO times, both exclusive. */
type UsageWindow = { since?: string | null; until?: string | null };

type UsageQuery = UsageWindow & { limit?: number; provider?: string | null; feature?: string | null };

type UsageLogOptions = {
  debugLog: DebugLog;
  /** Asked again every time, so that the ledger follows the active profile. */
  getProfileDir: () => string;
  clock?: Clock;
};

/** The profile's own record of every outside call and its cost: one append-only file per month (UTC), never sent. */
export function createUsageLog({ debugLog, getProfileDir, clock = systemClock }: UsageLogOptions) {
  const { noteCalls, takeLeft } = createCallNotes({ getProfileDir, clock });

  /** Never fails the call that it records; false when nothing was written yet. */
  async function recordUsage(record: UsageRecord, atMs = clock.now()): Promise<boolean> {
    if (!record.provider || !record.model) return false;
    const entry = createUsageEntry(record, atMs);
    let isWritten = false;
    const write = async () => {
      // The month of the entry itself, so that `since` can pass over whole files.
      await appendJsonLine(join(logsDir(), `${entry.timestamp.slice(0, 7)}.jsonl`), entry);
      isWritten = true;
    };
    await storeInTime(write, { clock, onFailure: () => debugLog('usage entry not written') });
    return isWritten;
  }

  /** Calls that the last end of the application has cut short are billed as well, for about as much as was noted. */
  async function bookLostCalls(): Promise<void> {
    await takeLeft(async ({ startedAtMs, isByHand, account, ...call }) => {
      await runStartedBy(isByHand ? 'user' : 'program', () =>
        recordUsage({ ...account, ...call }, startedAtMs),
      );
    });
  }

  /** Newest first. Rejects when a file cannot be read: a sum without it would pass for what was spent. */
  async function listEntries(query: UsageQuery = {}): Promise<UsageEntry[]> {
    const { since, limit = DEFAULT_LIMIT } = query;
    const entries: UsageEntry[] = [];
    const slices = createWorkSlices();
    for (const { filePath, yearMonth } of await listLogFiles()) {
      if (entries.length >= limit || (since && yearMonth < since.slice(0, 7))) break;
      const lines = ((await readIfPresent(filePath)) ?? '').split('\n');
      while (lines.length > 0 && entries.length < limit) {
        if (slices.isOver()) await slices.next();
        const [record] = parseJsonLines(lines.pop()!);
        const entry = parseUsageEntry(record);
        if (entry && matches(entry, query)) entries.push(entry);
      }
    }
    return entries;
  }

  async function summarize({ since, until }: UsageWindow = {}): Promise<UsageSummary> {
    return summarizeUsage(await listEntries({ since, until, limit: SUMMARY_LIMIT }));
  }

  /** Newest month first; none without a profile. */
  async function listLogFiles(): Promise<UsageLogFile[]> {
    const dir = await getLogsDir().catch(() => null);
    if (!dir) return [];
    const names = (await listNames(dir)).filter((name) => MONTH_FILE.test(name));
    const files = names.map(async (name) => {
      const filePath = join(dir, name);
      const sizeBytes = await stat(filePath).then(
        ({ size }) => size,
        () => 0,
      );
      return { yearMonth: name.slice(0, 7), filePath, sizeBytes };
    });
    return (await Promise.all(files)).sort((a, b) => b.yearMonth.localeCompare(a.yearMonth));
  }

  /** Returns how many monthly files were deleted. */
  async function clearAll(): Promise<number> {
    let removed = 0;
    for (const { filePath } of await listLogFiles()) {
      try {
        await fileQueue.run(resolve(filePath), () => rm(filePath));
        removed += 1;
      } catch {
        debugLog('usage file not deleted');
      }
    }
    return removed;
  }

  /** The folder of the ledger, created when it is missing. */
  async function getLogsDir(): Promise<string> {
    const dir = logsDir();
    await mkdir(dir, { recursive: true }).catch(() => debugLog('usage folder not created'));
    return dir;
  }

  function logsDir(): string {
    return resolve(getProfileDir(), 'usage-logs');
  }

  return {
    recordUsage,
    noteCalls,
    bookLostCalls,
    listEntries,
    summarize,
    listLogFiles,
    clearAll,
    getLogsDir,
  };
}

function matches(entry: UsageEntry, { since, until, provider, feature }: UsageQuery): boolean {
  return (
    (!since || entry.timestamp > since) &&
    (!until || entry.timestamp < until) &&
    (!provider || entry.provider === provider) &&
    (!feature || entry.feature === feature)
  );
}
