/**
 * A page in which two have changed different parts since `base`; null where they have changed the same. All three texts
 * must be written by the same editor.
 */
export function mergeBlocks(base: string, mine: string, theirs: string): string | null {
  const [before, own, other] = [base, mine, theirs].map(splitBlocks) as [string[], string[], string[]];
  const ownChange = findChange(before, own);
  const otherChange = findChange(before, other);
  const [first, last] =
    ownChange.start <= otherChange.start ? [ownChange, otherChange] : [otherChange, ownChange];
  // Two that have both added something at one place would have to be put in an order.
  if (first.end > last.start || first.start === last.start) return null;
  return [
    ...before.slice(0, first.start),
    ...first.blocks,
    ...before.slice(first.end, last.start),
    ...last.blocks,
    ...before.slice(last.end),
  ].join('');
}

/** The blocks from `start` up to `end` have become `blocks`. */
function findChange(before: string[], after: string[]): { start: number; end: number; blocks: string[] } {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let same = 0;
  while (same < shorter - start && before.at(-1 - same) === after.at(-1 - same)) same++;
  return { start, end: before.length - same, blocks: after.slice(start, after.length - same) };
}

function splitBlocks(html: string): string[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  return Array.from(body.children, ({ outerHTML }) => outerHTML);
}
