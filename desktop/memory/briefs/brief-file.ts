import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Clock } from '../../../src/backend/base/clock/clock.js';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { isMissing } from '../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../src/backend/base/files/write-atomic.js';
import { isRecord } from '../../../src/shared/unknown-values.js';
import type { ThreadBriefEntry } from '../thread-memory.js';

const MAX_AGE_MS = 48 * 60 * 60 * 1000;
const WRITE_DELAY_MS = 5000;

type BriefFileOptions = { path: string; debugLog: DebugLog; clock: Clock };

/** Carries the briefs of recent threads over a restart. */
export function createBriefFile({ path, debugLog, clock }: BriefFileOptions) {
  let threadBriefs = new Map<string, ThreadBriefEntry>();
  let cancelWrite: (() => void) | undefined;

  /** The map that is written from now on. */
  function restore(): Map<string, ThreadBriefEntry> {
    try {
      const briefs: unknown = JSON.parse(readFileSync(path, 'utf8'));
      if (!isRecord(briefs)) throw new Error('Not a list of briefs');
      threadBriefs = new Map(
        Object.entries(briefs).flatMap(([threadId, value]) => {
          const entry = parseEntry(value, clock.now());
          return entry && clock.now() - entry.lastUpdated <= MAX_AGE_MS ? [[threadId, entry]] : [];
        }),
      );
      debugLog(`[Memory] ${threadBriefs.size} thread briefs restored`);
    } catch (error) {
      if (!isMissing(error)) debugLog('[Memory] thread briefs not readable');
    }
    return threadBriefs;
  }

  /** Briefs that are finished together are written once. */
  function writeSoon(): void {
    cancelWrite ??= clock.after(WRITE_DELAY_MS, writeNow);
  }

  async function writeNow(): Promise<void> {
    cancelWrite?.();
    cancelWrite = undefined;
    try {
      await fileQueue.run(resolve(path), () => writeFileAtomic(path, serialize()));
    } catch {
      debugLog('[Memory] thread briefs not written');
    }
  }

  function serialize(): string {
    const briefs = [...threadBriefs].flatMap(([threadId, { brief, turnsSinceUpdate, lastUpdated }]) =>
      brief
        ? [[threadId, { brief, turnsSinceUpdate, lastUpdated: new Date(lastUpdated).toISOString() }]]
        : [],
    );
    return JSON.stringify(Object.fromEntries(briefs));
  }

  return { restore, writeSoon, writeNow };
}

/** Undefined without a brief, and for one of which nobody can tell how old it is. */
function parseEntry(value: unknown, nowMs: number): ThreadBriefEntry | undefined {
  if (!isRecord(value) || typeof value.brief !== 'string' || !value.brief) return undefined;
  const { brief, turnsSinceUpdate } = value;
  const lastUpdated = value.lastUpdated ? Date.parse(String(value.lastUpdated)) : nowMs;
  if (Number.isNaN(lastUpdated)) return undefined;
  return { brief, turnsSinceUpdate: Number(turnsSinceUpdate) || 0, lastUpdated, isGenerating: false };
}
