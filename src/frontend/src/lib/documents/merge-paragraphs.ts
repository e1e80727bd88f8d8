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
  stored: readonly string[],
  mine: readonly string[],
  theirs: readonly string[],
): Merged {
  // An editor calls an empty line what is no text yet.
  const base = stored.every(isEmpty) ? [] : stored;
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
    const before = base[origin] ?? '';
    if (taken.has(place) || !counterpart) place.push(paragraph);
    else if (isEmpty(before)) place.splice(0, 1, ...joinAdditions(paragraph, place[0]!));
    else {
      const merged = mergeWords(before, paragraph, place[0]!);
      isWhole &&= merged !== null;
      place[0] = merged ?? paragraph;
    }
    if (counterpart) taken.add(counterpart);
  });
  base.forEach((paragraph, index) => {
    const counterpart = places[placeInTheirs[index]!];
    // Who takes out an empty line takes nothing of what the other has written there.
    if (placeInMine[index] !== -1 || !counterpart || isEmpty(paragraph)) return;
    isWhole &&= counterpart[0] === paragraph;
    counterpart[0] = '';
  });
  return { blocks: [top, ...places].flat().filter(Boolean), isWhole };
}

/** Two texts that were written where there was none. One that has grown from the other takes its place. */
function joinAdditions(mine: string, theirs: string): string[] {
  if (isEmpty(mine) || hasGrown(mine, theirs)) return [theirs];
  return isEmpty(theirs) || hasGrown(theirs, mine) ? [mine] : [theirs, mine];
}

/** Whether somebody has written on in a text, or in the middle of it. */
function hasGrown(before: string, after: string): boolean {
  const [old, young] = [readText(before), readText(after)];
  let head = 0;
  while (head < old.length && old[head] === young[head]) head++;
  return young.length >= old.length && young.endsWith(old.slice(head));
}

function isEmpty(paragraph: string): boolean {
  return readText(paragraph) === '';
}

/** Without the marks of an editor, but for what can be seen. */
function readText(paragraph: string): string {
  return paragraph.replace(/<(?!img\b|hr\b)[^<>]*>/g, '').trim();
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
    const areAdditions = last?.start === change.end && isAddition(last) && isAddition(change);
    if (last && change.start <= last.end && !areAdditions) return null;
    // What was saved on the way may have been written on since.
    const areWords = areAdditions && !isElement(change.text);
    if (areWords && hasGrown(change.text, last.text)) continue;
    if (areWords && hasGrown(last.text, change.text)) merged = merged.slice(0, -last.text.length);
    merged += before.slice(end, change.start).join('') + change.text;
    end = change.end;
  }
  return merged + before.slice(end).join('');
}

type Change = Pick<Hunk, 'start' | 'end'> & { text: string };

/** Where both have added words to a line, or items to a list, at the same place, all of them stay. */
function isAddition({ start, end, text }: Change): boolean {
  return start === end && (isElement(text) || /^[^<>]*\p{L}[^<>]*$/u.test(text));
}

function readChange({ start, end, otherStart, otherEnd }: Hunk, words: string[]): Change {
  return { start, end, text: words.slice(otherStart, otherEnd).join('') };
}

function isElement(html: string): boolean {
  return /^<li\b.*<\/li>$/s.test(html);
}

/** The words, blanks and signs of a paragraph. A tag stays in one piece, so that none is put together from two. */
function splitWords(text: string): string[] {
  return text.match(/<[^<>]*>|[\p{L}\p{M}\p{N}]+|\s+|./gsu) ?? [];
}
