export type Scored<T> = { item: T; score: number };

/** Keeps the items with the highest scores, best first; of equal scores the first that was offered. */
export function createBestList<T>(maxCount: number) {
  const best: Scored<T>[] = [];

  function isGoodEnough(score: number): boolean {
    // The first comparison also refuses a count that is no number.
    return maxCount > 0 && (best.length < maxCount || score > best.at(-1)!.score);
  }

  function offer(item: T, score: number) {
    if (!isGoodEnough(score)) return;
    let place = best.length;
    while (place > 0 && best[place - 1]!.score < score) place -= 1;
    best.splice(place, 0, { item, score });
    if (best.length > maxCount) best.pop();
  }

  return { offer, isGoodEnough, best };
}
