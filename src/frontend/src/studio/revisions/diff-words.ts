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
 * Finds the longest common subsequence. Of its table, which would not fit into memory for two long drafts, only two rows
 * exist at a time, and one bit stays of each cell: whether the way back leads up.
 */
function compare(before: string[], after: string[]): (i: number, j: number) => boolean {
  const numbers = new Map<string, number>();
  const numberOf = (token: string) => {
    const number = numbers.get(token) ?? numbers.size;
    numbers.set(token, number);
    return number;
  };
  const rows = Uint32Array.from(before, numberOf);
  const columns = Uint32Array.from(after, numberOf);
  const width = columns.length;
  const bits = new Uint8Array(Math.ceil((rows.length * width) / 8));
  let above = new Uint32Array(width + 1);
  let row = new Uint32Array(width + 1);
  let cell = 0;
  for (const token of rows) {
    for (let j = 1; j <= width; j++, cell++) {
      const [up, left] = [above[j]!, row[j - 1]!];
      if (up >= left) bits[cell >> 3]! |= 1 << (cell & 7);
      row[j] = token === columns[j - 1] ? above[j - 1]! + 1 : Math.max(up, left);
    }
    [above, row] = [row, above];
  }
  return (i, j) => {
    const cell = (i - 1) * width + j - 1;
    return Boolean(bits[Math.floor(cell / 8)]! & (1 << (cell % 8)));
  };
}
