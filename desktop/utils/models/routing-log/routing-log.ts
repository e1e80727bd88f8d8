import { readFile, stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { appendJsonLine, parseJsonLines } from '#base/files/json-lines.js';
import { rename } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { isRecord } from '#shared/values/unknown-values.js';

export const FILENAME = 'routing-decisions.jsonl';
export const MAX_BYTES = 2 * 1024 * 1024;

export const OUTCOME = {
  LOCAL: 'local',
  CLOUD_FALLBACK: 'cloud-fallback',
  /** Local processing was off, so the local model was never asked. */
  NOT_REQUESTED: 'not-requested',
} as const;

export type RoutingDecision = {
  at: string;
  feature: string;
  outcome: string;
  model: string | null;
  /** Why it did not run locally. */
  reason: string | null;
  durationMs: number | null;
  inputTokens: number | null;
  contextSize: number | null;
};

type DecisionRecord = Pick<RoutingDecision, 'feature' | 'outcome'> &
  Partial<Omit<RoutingDecision, 'at' | 'feature' | 'outcome'>> & { at?: number };

/** Records where each background task offered to the local model went, and why. Never what it was about. */
export function createRoutingLog(clock: Clock = systemClock) {
  let file: string | null = null;
  let debugLog: DebugLog = () => {};

  /** The folder stays fixed until the next `init`; without one, nothing is recorded. */
  function init(options: { dir?: string | null; debugLog?: DebugLog }): { dir: string | null } {
    const dir = options.dir || null;
    file = dir && resolve(dir, FILENAME);
    debugLog = options.debugLog ?? debugLog;
    return { dir };
  }

  /** Never fails the task that it records; false when nothing was written. */
  async function record(decision: DecisionRecord): Promise<boolean> {
    if (!file || !decision.feature || !decision.outcome) return false;
    const path = file;
    try {
      const line = toLine(decision, clock.now());
      await fileQueue.run(path, () => rotateWhenFull(path));
      await appendJsonLine(path, line);
      return true;
    } catch {
      debugLog('routing decision not written');
      return false;
    }
  }

  /** Newest last. `available` false means that nothing is configured, not that there were no decisions. */
  async function read({ sinceMs = null, limit = 500 }: { sinceMs?: number | null; limit?: number } = {}) {
    if (!file) return { available: false, entries: [] };
    // A file that cannot be read does not exist yet.
    const text = await readFile(file, 'utf8').catch(() => '');
    const entries = parseJsonLines(text)
      .filter(isDecision)
      .filter((entry) => sinceMs === null || !(Date.parse(entry.at) < sinceMs));
    return { available: true, entries: entries.slice(-limit) };
  }

  return { init, record, read };
}

/** The one log of the main process. */
export const routingLog = createRoutingLog();

/** Field by field, so that a prompt in the caller's object can never reach the file. */
function toLine(decision: DecisionRecord, nowMs: number): RoutingDecision {
  return {
    at: new Date(decision.at ?? nowMs).toISOString(),
    feature: String(decision.feature),
    outcome: String(decision.outcome),
    model: decision.model ? String(decision.model) : null,
    reason: decision.reason ? String(decision.reason) : null,
    durationMs: roundedOrNull(decision.durationMs),
    inputTokens: roundedOrNull(decision.inputTokens),
    contextSize: roundedOrNull(decision.contextSize),
  };
}

function roundedOrNull(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? Math.round(value) : null;
}

async function rotateWhenFull(path: string): Promise<void> {
  try {
    if ((await stat(path)).size >= MAX_BYTES) await rename(path, `${path}.1`);
  } catch {
    // Usually there is no file yet; otherwise the line goes to the file as it is.
  }
}

function isDecision(value: unknown): value is RoutingDecision {
  return isRecord(value) && typeof value.at === 'string' && typeof value.feature === 'string';
}
