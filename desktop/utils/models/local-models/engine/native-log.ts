import { systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';

const NATIVE_LOG_KEEP = 40;

const SEVERE: ReadonlySet<string> = new Set(['warn', 'error', 'fatal']);
const FAILURE_WORDS = /unknown|unsupported|not supported|failed|missing|invalid/i;
/** llama.cpp ends every failed load with such a line, after the one that says why. */
const SAYS_NOTHING = /failed to load model\W*$/i;

export type NativeLog = ReturnType<typeof createNativeLog>;

/** The last lines of llama.cpp: its errors say no more than "failed", and the reason stands here. */
export function createNativeLog(debugLog: DebugLog, clock = systemClock) {
  let lines: { level: string; line: string; at: number }[] = [];

  function record(level: string, message: string): void {
    const line = message.trim();
    if (!line) return;
    lines = [...lines, { level, line, at: clock.now() }].slice(-NATIVE_LOG_KEEP);
    if (SEVERE.has(level)) debugLog(`[llama.cpp:${level}] ${line}`);
  }

  /** Lines from before `sinceMs` belong to other attempts. */
  function findFailureReason(sinceMs: number): string | null {
    const reasons = lines.filter(
      ({ level, line, at }) =>
        at >= sinceMs && (level === 'error' || level === 'fatal' || FAILURE_WORDS.test(line)),
    );
    const telling = reasons.findLast(({ line }) => !SAYS_NOTHING.test(line));
    return (telling ?? reasons.at(-1))?.line ?? null;
  }

  return { record, findFailureReason };
}
