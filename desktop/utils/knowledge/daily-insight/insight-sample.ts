import type { Clock } from '#base/clock/clock.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { DAY_MS } from '#shared/values/durations.js';
import { localDay } from '#shared/values/local-day.js';
import { isUserVoiceMemory } from '#store/exchanges/user-voice.js';
import { isArchived, type StoredEntry, timeOf } from '#store/records/memory-entry.js';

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

type InsightMaterial = {
  /** What the user has said, the recent part twice. */
  pool: StoredEntry[];
  /** What happened on this date in other years, the oldest first. */
  onThisDay: (InsightSampleEntry & { yearsAgo: number })[];
};

const SAMPLE_SIZE = 40;
const RECENT_WINDOW_DAYS = 30;
const RECENT_WEIGHT = 2;
const MAX_SAMPLE_PER_TYPE = 12;
const MAX_ON_THIS_DAY = 6;

export async function gatherMaterial(memories: readonly StoredEntry[], now: Date): Promise<InsightMaterial> {
  const recentSince = now.getTime() - RECENT_WINDOW_DAYS * DAY_MS;
  const pool: StoredEntry[] = [];
  const anniversaries: InsightMaterial['onThisDay'] = [];
  const slices = createWorkSlices();
  for (const memory of memories) {
    if (slices.isOver()) await slices.next();
    if (!isUserVoiceMemory(memory) || isArchived(memory)) continue;
    const weight = timeOf(memory) >= recentSince ? RECENT_WEIGHT : 1;
    for (let count = 0; count < weight; count += 1) pool.push(memory);
    const yearsAgo = findAnniversary(memory, now);
    if (yearsAgo > 0) anniversaries.push({ ...toSampleEntry(memory), yearsAgo });
  }
  const onThisDay = anniversaries.sort((a, b) => b.yearsAgo - a.yearsAgo).slice(0, MAX_ON_THIS_DAY);
  return { pool, onThisDay };
}

/** Anniversaries come first; the rest is drawn anew at each call. */
export async function buildSample(
  { pool, onThisDay }: InsightMaterial,
  random: Clock['random'],
): Promise<InsightSampleEntry[]> {
  const anchors = new Set(onThisDay.map(({ id }) => id));
  const drawn = await sampleFromPool(pool, SAMPLE_SIZE - onThisDay.length, random);
  return [...onThisDay, ...drawn.filter(({ id }) => !anchors.has(id)).map(toSampleEntry)];
}

/** No type of memory fills the sample alone, however many there are of it. */
async function sampleFromPool(
  pool: readonly StoredEntry[],
  count: number,
  random: Clock['random'],
): Promise<StoredEntry[]> {
  const left = [...pool];
  const taken = new Set<StoredEntry>();
  const perType = new Map<string, number>();
  const slices = createWorkSlices();
  while (left.length > 0 && taken.size < count) {
    if (slices.isOver()) await slices.next();
    const place = Math.floor(random() * left.length);
    const entry = left[place]!;
    left[place] = left.at(-1)!;
    left.pop();
    const ofType = perType.get(entry.type) ?? 0;
    if (taken.has(entry) || ofType >= MAX_SAMPLE_PER_TYPE) continue;
    taken.add(entry);
    perType.set(entry.type, ofType + 1);
  }
  return [...taken];
}

/** How many years ago it happened on this date; 0 when it did not. Events of a life count for their whole month. */
function findAnniversary(memory: StoredEntry, now: Date): number {
  const eventDate = dateOfEvent(memory);
  if (eventDate) {
    const [year, month, day = now.getDate()] = eventDate.split('-').map(Number);
    const isToday = month === now.getMonth() + 1 && day === now.getDate();
    return isToday ? now.getFullYear() - year! : 0;
  }
  const time = new Date(timeOf(memory));
  const isToday = time.getMonth() === now.getMonth() && time.getDate() === now.getDate();
  return isToday && memory.timestamp ? now.getFullYear() - time.getFullYear() : 0;
}

function toSampleEntry(memory: StoredEntry): InsightSampleEntry {
  const { id, content, type } = memory;
  const eventDate = dateOfEvent(memory);
  const displayDate = eventDate ?? (timeOf(memory) ? localDay(memory.timestamp!) : null);
  return { id, content, type, displayDate };
}
