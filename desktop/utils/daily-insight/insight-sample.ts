import type { Clock } from '../../../src/backend/base/clock/clock.js';
import { DAY_MS } from '../../../src/backend/base/clock/clock.js';
import { type StoredEntry, timeOf } from '../../../src/backend/common/memory-entry.js';
import { localDay } from '../../../src/shared/local-day.js';
import { isTimelineEvent, readEventDate } from '../timeline/event-memory.js';

/** A memory of the user's own that an insight may be drawn from. */
export type InsightSampleEntry = {
  id: string;
  content: string;
  type: string;
  /** As precise as it is known: a year, a month or a day. */
  displayDate: string | null;
  /** Only of one with an anniversary. */
  yearsAgo?: number;
};

const SAMPLE_SIZE = 40;
const RECENT_WINDOW_DAYS = 30;
const RECENT_WEIGHT = 2;
const MAX_SAMPLE_PER_TYPE = 12;
const MAX_ON_THIS_DAY = 6;

/** Every memory once, and the recent ones more often. */
export function buildWeightedPool(memories: readonly StoredEntry[], nowMs: number): InsightSampleEntry[] {
  const recentSince = nowMs - RECENT_WINDOW_DAYS * DAY_MS;
  return memories.flatMap((memory) => {
    const entry = toSampleEntry(memory);
    return Array.from({ length: timeOf(memory) >= recentSince ? RECENT_WEIGHT : 1 }, () => entry);
  });
}

/** Anniversaries come first; the rest is drawn anew at each call. */
export function buildSample(
  onThisDay: readonly InsightSampleEntry[],
  pool: readonly InsightSampleEntry[],
  random: Clock['random'],
): InsightSampleEntry[] {
  const anchors = new Set(onThisDay.map(({ id }) => id));
  const drawn = sampleFromPool(pool, SAMPLE_SIZE - onThisDay.length, random);
  return [...onThisDay, ...drawn.filter(({ id }) => !anchors.has(id))];
}

/** No type of memory fills the sample alone, however many there are of it. */
export function sampleFromPool(
  pool: readonly InsightSampleEntry[],
  count: number,
  random: Clock['random'],
): InsightSampleEntry[] {
  const left = [...pool];
  const taken = new Map<string, InsightSampleEntry>();
  const perType = new Map<string, number>();
  while (left.length > 0 && taken.size < count) {
    const place = Math.floor(random() * left.length);
    const entry = left[place]!;
    left[place] = left.at(-1)!;
    left.pop();
    const ofType = perType.get(entry.type) ?? 0;
    if (taken.has(entry.id) || ofType >= MAX_SAMPLE_PER_TYPE) continue;
    taken.set(entry.id, entry);
    perType.set(entry.type, ofType + 1);
  }
  return [...taken.values()];
}

/** What happened on this date in other years, the oldest first. Events of a life count for their whole month. */
export function computeOnThisDay(memories: readonly StoredEntry[], now: Date): InsightSampleEntry[] {
  const thisYear = now.getFullYear();
  const [, month, day] = localDay(now).split('-');
  return memories
    .flatMap((memory): (InsightSampleEntry & { yearsAgo: number })[] => {
      const entry = toSampleEntry(memory);
      const [year, ofMonth, ofDay] = entry.displayDate?.split('-') ?? [];
      const yearsAgo = thisYear - Number(year);
      const isAnniversary = ofMonth === month && (ofDay ? ofDay === day : isTimelineEvent(memory));
      return isAnniversary && yearsAgo > 0 ? [{ ...entry, yearsAgo }] : [];
    })
    .sort((a, b) => b.yearsAgo - a.yearsAgo)
    .slice(0, MAX_ON_THIS_DAY);
}

function toSampleEntry(memory: StoredEntry): InsightSampleEntry {
  const { id, content, type } = memory;
  return { id, content, type, displayDate: getDisplayDate(memory) };
}

function getDisplayDate(memory: StoredEntry): string | null {
  const eventDate = isTimelineEvent(memory) && readEventDate(memory);
  return eventDate || (timeOf(memory) ? localDay(memory.timestamp!) : null);
}
