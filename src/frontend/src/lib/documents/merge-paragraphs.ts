import { findHunks, type Hunk } from './diff-lists.js';
import { areAlike, matchParagraphs } from './match-paragraphs.js';

export type Merged = {
  blocks: string[];
  /** False where both have changed the same words: what `theirs` says there is missing. */
  isWhole: boolean;
};

/**
 * The paragraphs of `theirs` with what `mine` has changed since `base`: added ones stand behind the same paragraph as
 * in `mine`, deleted ones go, and changed ones are merged word by word.
 */
export function mergeParagraphs(
  base: readonly string[],
  mine: readonly string[],
  theirs: readonly string[],
): Merged {
  const placeInMine = matchParagraphs(base, mine);
  const placeInTheirs = matchParagraphs(base, theirs);
  let isWhole = true;

  /** The place in `theirs` of a paragraph that is new in both texts: `mine` may have taken it over from there already. */
  const findTaken = (paragraph: string) =>
    theirs.findIndex((other, index) => !placeInTheirs.includes(index) && areAlike(paragraph, other));

  // A list for each paragraph of `theirs`, which begins with it. What `mine` has added below it follows.
  const places = theirs.map((paragraph) => [paragraph]);
  const top: string[] = [];
  const taken = new Set([top]);
  let place = top;
  mine.forEach((paragraph, index) => {
    const origin = placeInMine.indexOf(index);
    const counterpart = places[placeInTheirs[origin] ?? findTaken(paragraph)];
    if (counterpart) place = counterpart;
    if (paragraph === base[origin]) return;
    if (taken.has(place) || !counterpart) place.push(paragraph);
    else {
      const merged = mergeWords(base[origin] ?? '', paragraph, place[0]!);
      isWhole &&= merged !== null;
      place[0] = merged ?? paragraph;
    }
    if (counterpart) taken.add(counterpart);
  });
  base.forEach((paragraph, index) => {
    const counterpart = places[placeInTheirs[index]!];
    if (placeInMine[index] !== -1 || !counterpart) return;
    isWhole &&= counterpart[0] === paragraph;
    counterpart[0] = '';
  });
  return { blocks: [top, ...places].flat().filter(Boolean), isWhole };
}

/**
 * A paragraph with the changes of both. Null where they have changed the same words, or one of them has written it
 * anew.
 */
function mergeWords(base: string, mine: string, theirs: string): string | null {
  if (mine === theirs || theirs === base) return mine;
  if (!areAlike(base, mine) || !areAlike(base, theirs)) return null;
  const [before, own, other] = [base, mine, theirs].map(splitWords) as [string[], string[], string[]];
  const changes = [
    ...findHunks(before, own).map((hunk) => readChange(hunk, own)),
    ...findHunks(before, other).map((hunk) => readChange(hunk, other)),
  ].sort((a, b) => a.start - b.start || a.end - b.end);
  let merged = '';
  let end = 0;
  for (const [index, change] of changes.entries()) {
    const last = changes[index - 1];
    const isSame = last?.start === change.start && last.end === change.end && last.text === change.text;
    if (isSame) continue;
    // Where both have added items at the same place of a list, all of them stay.
    const areItems = last?.start === last?.end && isElement(last?.text) && isElement(change.text);
    if (last && change.start <= last.end && !areItems) return null;
    merged += before.slice(end, change.start).join('') + change.text;
    end = change.end;
  }
  return merged + before.slice(end).join('');
}

function readChange({ start, end, otherStart, otherEnd }: Hunk, words: string[]) {
  return { start, end, text: words.slice(otherStart, otherEnd).join('') };
}

function isElement(html = ''): boolean {
  return /^<li\b.*<\/li>$/s.test(html);
}

/** The words, blanks and signs of a paragraph. A tag stays in one piece, so that none is put together from two. */
function splitWords(text: string): string[] {
  return text.match(/<[^<>]*>|[\p{L}\p{M}\p{N}]+|\s+|./gsu) ?? [];
}
