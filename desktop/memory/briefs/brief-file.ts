/*
 * Holds the briefs of threads in one map and copies it to a JSON file. `restore` reads the file
 * and hands out the very map that later writes read from, so the caller changes that map in place
 * and then asks for a write, delayed or at once. A file that cannot be read or written leads to a
 * log line, not to an error.
 */
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile } from '#base/files/json-file.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { ThreadBriefEntry } from '../thread-memory.js';

const MAX_AGE_MS = 48 * 60 * 60 * 1000;
const WRITE_DELAY_MS = 5000;

type BriefFileOptions = { path: string; debugLog: DebugLog; clock: Clock };

/** Carries the briefs of recent threads over a restart. */
export function createBriefFile({ path, debugLog, clock }: BriefFileOptions) {
  let threadBriefs = new Map<string, ThreadBriefEntry>();
  let cancelWrite: (() => void) | undefined;
  const file = { path, parse: recordOf, empty: (): JsonRecord => ({}), isCompact: true };

  /** The map that is written from now on. */
  function restore(): Map<string, ThreadBriefEntry> {
    try {
      // The start cannot wait for it.
      const briefs = createJsonFile(file).readNow();
      // Takes the place of the map made above, so a second call would leave earlier holders with a
      // map that is no longer written.
      threadBriefs = new Map(
        Object.entries(briefs).flatMap(([threadId, value]) => {
          const entry = parseEntry(value, clock.now());
          return entry && clock.now() - entry.lastUpdated <= MAX_AGE_MS ? [[threadId, entry]] : [];
        }),
      );
      debugLog(`[Memory] ${threadBriefs.size} thread briefs restored`);
    } catch {
      debugLog('[Memory] thread briefs not readable');
    }
    return threadBriefs;
  }

  /** Briefs that are finished together are written once. */
  function writeSoon(): void {
    // The first call sets the time and later ones do not push it back: calls at 0 s and 4 s lead
    // to one write at 5 s.
    cancelWrite ??= clock.after(WRITE_DELAY_MS, writeNow);
  }

  async function writeNow(): Promise<void> {
    // Cleared before the wait, so that a change made during the write can ask for another one.
    cancelWrite?.();
    cancelWrite = undefined;
    try {
      await createJsonFile(file).update(describeBriefs);
    } catch {
      debugLog('[Memory] thread briefs not written');
    }
  }

  function describeBriefs(): JsonRecord {
    const briefs = [...threadBriefs].flatMap(([threadId, entry]) => {
      const { brief, turnsSinceUpdate, madeFrom } = entry;
      const lastUpdated = new Date(entry.lastUpdated).toISOString();
      return brief ? [[threadId, { brief, turnsSinceUpdate, lastUpdated, madeFrom }]] : [];
    });
    return Object.fromEntries(briefs);
  }

  return { restore, writeSoon, writeNow };
}

/** Undefined without a brief, and for one of which nobody can tell how old it is. */
function parseEntry(value: unknown, nowMs: number): ThreadBriefEntry | undefined {
  if (!isRecord(value) || typeof value.brief !== 'string' || !value.brief) return undefined;
  const { brief, turnsSinceUpdate } = value;
  // A brief without a date counts as made now and is kept; a date that cannot be parsed drops it.
  const lastUpdated = value.lastUpdated ? Date.parse(String(value.lastUpdated)) : nowMs;
  if (Number.isNaN(lastUpdated)) return undefined;
  return {
    brief,
    turnsSinceUpdate: Number(turnsSinceUpdate) || 0,
    lastUpdated,
    isGenerating: false,
    ...(Array.isArray(value.madeFrom) && { madeFrom: value.madeFrom.map(String) }),
  };
}
