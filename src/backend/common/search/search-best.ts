import type { StoredEntry } from '../records/memory-entry.js';

export type Scored<T> = { item: T; score: number };

/**
 * Keeps the items with the highest scores, best first. Of equal scores `isFirst` decides, so that a search answers the same
 * whatever order the items come in.
 */
export function createBestList<T>(maxCount: number, isFirst: (item: T, other: T) => boolean) {
  const best: Scored<T>[] = [];

  function isGoodEnough(item: T, score: number): boolean {
    // The first comparison also refuses a count that is no number.
    return maxCount > 0 && (best.length < maxCount || isBetter(item, score, best.at(-1)!));
  }

  function offer(item: T, score: number) {
    if (!isGoodEnough(item, score)) return;
    // By halves: of a thousand equal scores, each newer item would pass all the others.
    let [place, end] = [0, best.length];
    while (place < end) {
      const middle = (place + end) >> 1;
      if (isBetter(item, score, best[middle]!)) end = middle;
      else place = middle + 1;
    }
    best.splice(place, 0, { item, score });
    if (best.length > maxCount) best.pop();
  }

  function isBetter(item: T, score: number, other: Scored<T>): boolean {
    return score > other.score || (score === other.score && isFirst(item, other.item));
  }

  return { offer, isGoodEnough, best };
}

/**
 * Of memories with the same score the newest comes first. Their ids decide last: one that is missing in the file is
 * new at each start.
 */
export function isNewer(entry: StoredEntry, other: StoredEntry): boolean {
  const [time, otherTime] = [entry.timestamp ?? '', other.timestamp ?? ''];
  if (time !== otherTime) return time > otherTime;
  return entry.content === other.content ? entry.id < other.id : entry.content < other.content;
}
