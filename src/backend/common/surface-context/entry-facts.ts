import { type StoredEntry, tagValue } from '../memory-entry.js';

const DAY_MS = 24 * 60 * 60 * 1000;

/** In milliseconds. Records without a valid time count as the oldest. */
export function timeOf({ timestamp }: Pick<StoredEntry, 'timestamp'>): number {
  return (timestamp && Date.parse(timestamp)) || 0;
}

export function ageInDays(entry: StoredEntry, nowMs: number): number {
  return (nowMs - timeOf(entry)) / DAY_MS;
}

export function sourceOf(entry: StoredEntry, fallback = 'unknown'): string {
  return `source:${tagValue(entry.tags, 'source:') ?? fallback}`;
}

/** The projects that the records are tagged with, in order of first appearance. */
export function projectsOf(entries: readonly StoredEntry[]): string[] {
  const tags = entries.flatMap((entry) => entry.tags ?? []).filter((tag) => tag.startsWith('project:'));
  return [...new Set(tags.map((tag) => tag.slice('project:'.length)))];
}

export function newestFirst(entries: readonly StoredEntry[]): StoredEntry[] {
  const times = new Map(entries.map((entry) => [entry, timeOf(entry)]));
  return [...entries].sort((a, b) => times.get(b)! - times.get(a)!);
}
