import { findHunks } from '#lib/documents/diff-lists.js';
import { matchParagraphs } from '#lib/documents/match-paragraphs.js';
import { diffWords, tokenizeMarkdown } from './diff-words.js';

export const PARAGRAPH_ENDS = /(?<=\n)(?!\n)/;
/** Of paragraphs that are held against each other at once. */
const MOST_PAIRS = 10_000;
/** Of the longer text. */
const LEAST_IN_COMMON = 0.4;

export type ChangeHunk = { type: 'change'; id: string; original: string; revised: string };
export type DiffHunk = { type: 'unchanged'; id: string; text: string } | ChangeHunk;

export type HunkDecisions = Record<string, 'accepted' | 'rejected'>;

/** The revised draft as blocks that can be accepted or rejected. Changes with only white space between are one. */
export function buildDiffHunks(
  current: string,
  revised: string,
  tokenize?: (text: string) => string[],
): DiffHunk[] {
  const operations = diffWords(current, revised, tokenize);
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
  return withOwnIds(hunks);
}

/** The same change may be made in several places, and is decided on in each. */
function withOwnIds(hunks: DiffHunk[]): DiffHunk[] {
  const counts = new Map<string, number>();
  return hunks.map((hunk) => {
    if (hunk.type === 'unchanged') return hunk;
    const id = hunkId(hunk.original, hunk.revised);
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    return { ...hunk, id: count > 1 ? `${id}-${count}` : id };
  });
}

/**
 * The same for people: each paragraph is compared with what has become of it, so that no word is matched with one from
 * elsewhere, and what has little in common with the old one is one change.
 */
export function compareDrafts(current: string, revised: string): DiffHunk[] {
  const [before, after] = [current.split(PARAGRAPH_ENDS), revised.split(PARAGRAPH_ENDS)];
  const hunks: DiffHunk[] = [];
  let place = 0;
  const addUnchanged = (end: number) =>
    hunks.push({ type: 'unchanged', id: 'u', text: before.slice(place, end).join('') });
  for (const { start, end, otherStart, otherEnd } of findHunks(before, after)) {
    addUnchanged(start);
    hunks.push(...compareAlike(before.slice(start, end), after.slice(otherStart, otherEnd)));
    place = end;
  }
  addUnchanged(before.length);
  return withOwnIds(joinUnchanged(hunks));
}

function compareAlike(before: string[], after: string[]): DiffHunk[] {
  if (before.length * after.length > MOST_PAIRS) {
    // All of a book was changed. What became of a paragraph stands about as far from the beginning.
    const [half, otherHalf] = [Math.ceil(before.length / 2), Math.ceil(after.length / 2)];
    return [
      ...compareAlike(before.slice(0, half), after.slice(0, otherHalf)),
      ...compareAlike(before.slice(half), after.slice(otherHalf)),
    ];
  }
  const hunks: DiffHunk[] = [];
  let next = 0;
  const addNewUpTo = (end: number) => {
    for (; next < end; next++) hunks.push(...compareParagraphs('', after[next]!));
  };
  for (const [index, place] of matchParagraphs(before, after).entries()) {
    if (place >= 0) addNewUpTo(place);
    hunks.push(...compareParagraphs(before[index]!, place >= 0 ? after[next++]! : ''));
  }
  addNewUpTo(after.length);
  return hunks;
}

function joinUnchanged(hunks: DiffHunk[]): DiffHunk[] {
  const joined: DiffHunk[] = [];
  for (const hunk of hunks) {
    const last = joined.at(-1);
    if (hunk.type === 'change') joined.push(hunk);
    else if (last?.type === 'unchanged') joined.splice(-1, 1, { ...last, text: last.text + hunk.text });
    else if (hunk.text) joined.push(hunk);
  }
  return joined;
}

function compareParagraphs(original: string, revised: string): DiffHunk[] {
  if (original === revised) return [{ type: 'unchanged', id: 'u', text: original }];
  const hunks = buildDiffHunks(original, revised, tokenizeMarkdown);
  const kept = hunks.reduce((sum, hunk) => sum + (hunk.type === 'unchanged' ? hunk.text.length : 0), 0);
  return kept < LEAST_IN_COMMON * Math.max(original.length, revised.length)
    ? [{ type: 'change', id: hunkId(original, revised), original, revised }]
    : hunks;
}

/** Depends on the two texts, and not on the place, so that decisions outlive a new comparison. */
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
