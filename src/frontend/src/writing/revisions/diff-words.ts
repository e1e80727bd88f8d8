export type DiffOperation = { value: string; added?: true; removed?: true };

/** Words, runs of white space, and other single characters. Joined they give the text back. */
export function tokenizeWords(text: string): string[] {
  return text.match(/\w+|\s+|[^\w\s]/g) ?? [];
}

/** What turns one text into the other, in the order of the text. */
export function diffWords(current: string, revised: string): DiffOperation[] {
  const [before, after] = [tokenizeWords(current), tokenizeWords(revised)];
  const prefersRemoval = compare(before, after);
  const operations: DiffOperation[] = [];
  // The walk runs from the end, so that texts are joined in front.
  const add = (value: string, change: Pick<DiffOperation, 'added' | 'removed'>) => {
    const next = operations.at(-1);
    if (next && next.added === change.added && next.removed === change.removed) {
      next.value = value + next.value;
    } else {
      operations.push({ value, ...change });
    }
  };
  let [i, j] = [before.length, after.length];
  while (i > 0 || j > 0) {
    if (i > 0 && j > 0 && before[i - 1] === after[j - 1]) {
      add(before[--i]!, {});
      j--;
    } else if (j === 0 || (i > 0 && prefersRemoval(i, j))) {
      add(before[--i]!, { removed: true });
    } else {
      add(after[--j]!, { added: true });
    }
  }
  return operations.reverse();
}

/**
 * The table of longest common subsequences, a row at a time, with one bit for each place in `after`: a cell is 1 more than
 * the one above it exactly where the addition carries. That is all that the way back needs, and takes two long drafts
 * milliseconds in place of seconds.
 */
function compare(before: string[], after: string[]): (i: number, j: number) => boolean {
  const places = new Map<string, bigint>();
  after.forEach((token, index) => {
    places.set(token, (places.get(token) ?? 0n) | (1n << BigInt(index)));
  });
  const all = (1n << BigInt(after.length)) - 1n;
  // The places at which the row does not grow.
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
