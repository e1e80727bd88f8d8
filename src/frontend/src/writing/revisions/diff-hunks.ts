import { diffWords } from './diff-words.js';

export type ChangeHunk = { type: 'change'; id: string; original: string; revised: string };
export type DiffHunk = { type: 'unchanged'; id: string; text: string } | ChangeHunk;

export type HunkDecisions = Record<string, 'accepted' | 'rejected'>;

/** The revised draft as blocks that can be accepted or rejected. Changes with only white space between are one. */
export function buildDiffHunks(current: string, revised: string): DiffHunk[] {
  const operations = diffWords(current, revised);
  const isChange = (index: number) => Boolean(operations[index]?.added || operations[index]?.removed);
  const hunks: DiffHunk[] = [];
  let index = 0;
  while (index < operations.length) {
    if (!isChange(index)) {
      hunks.push({ type: 'unchanged', id: `u-${index}`, text: operations[index]!.value });
      index++;
      continue;
    }
    let [original, revisedText] = ['', ''];
    while (isChange(index) || (isChange(index + 1) && !operations[index]!.value.trim())) {
      const { value, added, removed } = operations[index]!;
      if (!added) original += value;
      if (!removed) revisedText += value;
      index++;
    }
    const id = hunkId(original, revisedText);
    hunks.push({ type: 'change', id, original, revised: revisedText });
  }
  return hunks;
}

/** Depends on the two texts only, so that decisions outlive a new comparison. */
export function hunkId(original: string, revised: string): string {
  let hash = 2166136261;
  const text = `${original}||${revised}`;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  }
  return `c-${(hash >>> 0).toString(36)}`;
}

/** The new draft. What nobody has decided on counts as accepted. */
export function applyHunkDecisions(hunks: DiffHunk[], decisions: HunkDecisions): string {
  return hunks
    .map((hunk) => {
      if (hunk.type === 'unchanged') return hunk.text;
      return decisions[hunk.id] === 'rejected' ? hunk.original : hunk.revised;
    })
    .join('');
}
