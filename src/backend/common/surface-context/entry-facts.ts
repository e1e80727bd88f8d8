/*
 * Small facts read from a single record or a list of them, which the pool, the statistics and the
 * scoring can share.
 */
import { tagValue } from '#shared/memory/tag-value.js';
import { DAY_MS } from '#shared/values/durations.js';
import { type StoredEntry, timeOf } from '../records/memory-entry.js';

/**
 * Not rounded, so 36 hours give 1.5; a timestamp after `nowMs` gives a negative age.
 */
export function ageInDays(entry: StoredEntry, nowMs: number): number {
  return (nowMs - timeOf(entry)) / DAY_MS;
}

export function sourceOf(entry: StoredEntry, fallback = 'unknown'): string {
  // The prefix is added to the fallback, too.
  return `source:${tagValue(entry.tags, 'source:') ?? fallback}`;
}

/** The projects that the records are tagged with, in order of first appearance. */
export function projectsOf(entries: readonly StoredEntry[]): string[] {
  const tags = entries.flatMap((entry) => entry.tags ?? []).filter((tag) => tag.startsWith('project:'));
  return [...new Set(tags.map((tag) => tag.slice('project:'.length)))];
}
