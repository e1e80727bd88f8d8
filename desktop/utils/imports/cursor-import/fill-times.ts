/*
 * Works out times for turns that lack one and writes them into the given turns; times already
 * there stay. Gaps lean on their known neighbours, and a thread without any known time is spread
 * over its own span.
 */
import type { CursorThread } from './threads.js';

type Timed = { unixMs?: number };

const SECOND_MS = 1000;

/** Gives the turns of a thread that have no time one that keeps their order. */
export function fillMissingTimestamps(
  turns: Timed[],
  thread: Pick<CursorThread, 'createdAt' | 'lastUpdatedAt'>,
) {
  // Copied before anything is written, so that a filled time is not taken for a known one.
  const knownTimes = turns.map(({ unixMs }) => unixMs);
  if (knownTimes.every((time) => time === undefined)) return spread(turns, thread);
  const nextPlaces = findNextKnown(knownTimes);
  let before = -1;
  for (const [place, turn] of turns.entries()) {
    if (knownTimes[place] !== undefined) {
      before = place;
      continue;
    }
    const after = nextPlaces[place]!;
    // A place of -1 reads as undefined here, which marks a missing neighbour. With 1000 known at
    // place 2, places 0 and 1 get 998 and 999; between 1000 at place 0 and 1300 at place 3 come
    // 1100 and 1200.
    const [earlier, later] = [knownTimes[before], knownTimes[after]];
    if (earlier === undefined) turn.unixMs = later! - (after - place);
    else if (later === undefined) turn.unixMs = earlier + (place - before);
    else turn.unixMs = Math.floor(earlier + ((later - earlier) * (place - before)) / (after - before));
  }
}

function spread(
  turns: Timed[],
  { createdAt, lastUpdatedAt }: Pick<CursorThread, 'createdAt' | 'lastUpdatedAt'>,
): void {
  const count = turns.length;
  const end = lastUpdatedAt ?? createdAt ?? Date.now() - count * SECOND_MS;
  const start = createdAt ?? end - count * SECOND_MS;
  for (const [place, turn] of turns.entries()) {
    // The end itself is not given out: four turns from 1000 to 5000 get 1000, 2000, 3000 and 4000.
    turn.unixMs = Math.floor(start + ((end - start) * place) / count);
  }
}

/** For each place the next one with a time; -1 where there is none. */
function findNextKnown(times: (number | undefined)[]): number[] {
  const next: number[] = Array(times.length).fill(-1);
  for (let place = times.length - 2; place >= 0; place--) {
    next[place] = times[place + 1] === undefined ? next[place + 1]! : place + 1;
  }
  return next;
}
