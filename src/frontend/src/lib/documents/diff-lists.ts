/** A part of one list, up to `end`, and what stands in its place in the other. */
export type Hunk = { start: number; end: number; otherStart: number; otherEnd: number };

/** The places in which two lists differ, in their order: all between the hunks is the same. */
export function findHunks(before: readonly string[], after: readonly string[]): Hunk[] {
  const shorter = Math.min(before.length, after.length);
  let head = 0;
  while (head < shorter && before[head] === after[head]) head++;
  let tail = 0;
  while (tail < shorter - head && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  const hunks: Hunk[] = [];
  const steps = diffLists(before.slice(head, before.length - tail), after.slice(head, after.length - tail));
  let [i, j] = [head, head];
  for (const step of steps) {
    const isSame = step === 'same';
    const hunk = hunks.at(-1);
    const next = { start: i, end: i, otherStart: j, otherEnd: j };
    if (step !== 'added') i++;
    if (step !== 'removed') j++;
    if (isSame) continue;
    const current = hunk?.end === next.start && hunk.otherEnd === next.otherStart ? hunk : next;
    if (current === next) hunks.push(next);
    Object.assign(current, { end: i, otherEnd: j });
  }
  return hunks;
}

/** The steps that turn `before` into `after`, one for each entry. */
export function diffLists(
  before: readonly string[],
  after: readonly string[],
): ('same' | 'added' | 'removed')[] {
  const prefersRemoval = compare(before, after);
  const steps: ('same' | 'added' | 'removed')[] = [];
  let [i, j] = [before.length, after.length];
  while (i > 0 || j > 0) {
    if (i > 0 && j > 0 && before[i - 1] === after[j - 1]) {
      steps.push('same');
      i--;
      j--;
    } else if (j === 0 || (i > 0 && prefersRemoval(i, j))) {
      steps.push('removed');
      i--;
    } else {
      steps.push('added');
      j--;
    }
  }
  return steps.reverse();
}

/**
 * The table of longest common subsequences, a row at a time, with one bit for each place in `after`: a cell is 1 more
 * than the one above it exactly where the addition carries. `diffLists` needs no more to find its way back through the
 * table, and two long drafts are compared in milliseconds in place of seconds.
 */
function compare(before: readonly string[], after: readonly string[]): (i: number, j: number) => boolean {
  const places = new Map<string, bigint>();
  after.forEach((token, index) => {
    places.set(token, (places.get(token) ?? 0n) | (1n << BigInt(index)));
  });
  const all = (1n << BigInt(after.length)) - 1n;
  // One bit for each place in `after`: set where the present row of the table does not grow.
  let level = all;
  const growth = before.map((token) => {
    const matches = level & (places.get(token) ?? 0n);
    const sum = level + matches;
    const carries = sum ^ level ^ matches;
    level = (sum | (level - matches)) & all;
    return carries;
  });
  return (i, j) => ((growth[i - 1]! >> BigInt(j)) & 1n) === 0n;
}
