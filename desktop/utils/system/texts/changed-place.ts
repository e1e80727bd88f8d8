/** Letter by letter, a book would take longer than a key may. */
const STRETCH = 4096;

/** Where two texts differ: all before `start` is the same, and so are the last `kept` letters. */
export function findChangedPlace(before: string, after: string): { start: number; kept: number } {
  const shorter = Math.min(before.length, after.length);
  const start = countSame(shorter, (from, to) => before.slice(from, to) === after.slice(from, to));
  const kept = countSame(
    shorter - start,
    (from, to) =>
      before.slice(before.length - to, before.length - from) ===
      after.slice(after.length - to, after.length - from),
  );
  return { start, kept };
}

function countSame(most: number, isSame: (from: number, to: number) => boolean): number {
  let count = 0;
  while (count + STRETCH <= most && isSame(count, count + STRETCH)) count += STRETCH;
  while (count < most && isSame(count, count + 1)) count++;
  return count;
}
