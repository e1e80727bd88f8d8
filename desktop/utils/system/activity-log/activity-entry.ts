/*
 * Turns loosely typed input into complete log entries and decides which stored lines survive
 * pruning. Wrong or missing values become defaults instead of errors, and query values with
 * telling names are masked before anything reaches the disk.
 */
import { parseJson } from '#base/files/parse-json.js';
import type { ActivityEntry } from '#shared/agents/agent-activity.js';
import { DAY_MS } from '#shared/values/durations.js';
import { findOldestKept } from '#shared/values/recorded-times.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

/** What a caller hands in; nothing of it is trusted to have the right type. */
export type ActivityInput = { [Field in keyof ActivityEntry]?: unknown };

export const MAX_ENTRIES = 5000;
export const MAX_AGE_DAYS = 30;

/**
 * The earliest time a `Date` can hold. Being finite, it can be subtracted when sorting, where two
 * times of `-Infinity` would give NaN.
 */
const OLDEST_TIME_MS = -8.64e15;
/**
 * A bare `key` has to match whole, so `keyword` stays visible, while the other words match
 * anywhere in a name, as in `api_key`.
 */
const SECRET_NAME = /token|secret|passw|passphrase|credential|authorization|api[-_]?key|^key$/i;

export function toActivityEntry(input: ActivityInput): ActivityEntry {
  return {
    timestamp: toText(input.timestamp) || new Date().toISOString(),
    actor: toText(input.actor) || 'unknown',
    source: toText(input.source) || 'unknown',
    clientId: toText(input.clientId) || null,
    method: toText(input.method),
    path: toText(input.path),
    query: isRecord(input.query) ? hideSecrets(input.query) : {},
    statusCode: typeof input.statusCode === 'number' ? input.statusCode : null,
    latencyMs: typeof input.latencyMs === 'number' ? input.latencyMs : null,
  };
}

/** An entry without a readable time counts as older than all others. */
export function timeOf(entry: Pick<ActivityEntry, 'timestamp'>): number {
  const timeMs = Date.parse(entry.timestamp);
  return Number.isNaN(timeMs) ? OLDEST_TIME_MS : timeMs;
}

/** The lines that stay, unchanged: readable, not too old, and at most the newest `MAX_ENTRIES`. */
export function selectKeptLines(lines: string[], nowMs: number): string[] {
  const entries = lines.flatMap((line) => {
    try {
      return [{ line, timeMs: Date.parse(textOf(recordOf(parseJson(line)).timestamp)) }];
    } catch {
      return [];
    }
  });
  const times = entries.map(({ timeMs }) => timeMs);
  const oldestMs = findOldestKept(MAX_AGE_DAYS * DAY_MS, times, nowMs);
  // Comparing with NaN is false, so the negated test keeps lines whose time cannot be read.
  // `slice` then goes by position in the file, where later appends stand last.
  return entries
    .filter(({ timeMs }) => !(timeMs < oldestMs))
    .slice(-MAX_ENTRIES)
    .map(({ line }) => line);
}

function toText(value: unknown): string {
  // Zero and `false` count as missing too, and become the empty text.
  return value ? String(value) : '';
}

function hideSecrets(query: JsonRecord): JsonRecord {
  return Object.fromEntries(
    Object.entries(query).map(([name, value]) => [name, SECRET_NAME.test(name) ? '[hidden]' : value]),
  );
}
