import { diffLists } from '#lib/documents/diff-lists.js';
import { UNSPACED } from '#shared/markdown/emphasis.js';
import { findLinks } from '#shared/markdown/links.js';

type DiffOperation = { value: string; added?: true; removed?: true };

/** An accent belongs to its letter, and the parts of an emoji, such as a flag or 👩‍🚀, to each other. */
const TOKEN = /(?:\w\p{M}*)+|\s+|\p{RI}{2}|[^\w\s](?:\u200D[^\w\s]|[\p{M}\p{Emoji_Modifier}])*/gu;

/** Nobody can decide on a few letters of a word, or on half of a price or a date. */
const WHOLE = new RegExp(
  `\\p{N}+(?:[.,:/'’]\\p{N}+)+|(?:(?:\\p{sc=Hang}|(?!${UNSPACED})[\\p{L}\\p{N}_])[\\p{M}\\u200c\\u200d]*)+|${TOKEN.source}`,
  'gu',
);

/** Words, runs of white space, and other single characters. Joined they give the text back. */
export function tokenizeWords(text: string): string[] {
  return text.match(TOKEN) ?? [];
}

/** For people: words of each language are whole, and so are links, or who takes half of a change would have half a link. */
export function tokenizeMarkdown(text: string): string[] {
  let end = 0;
  const parts = findLinks(text).map(({ source }) => {
    const start = text.indexOf(source, end);
    const words = text.slice(end, start).match(WHOLE) ?? [];
    end = start + source.length;
    return [...words, source];
  });
  return [...parts.flat(), ...(text.slice(end).match(WHOLE) ?? [])];
}

/** What turns one text into the other, in the order of the text. */
export function diffWords(current: string, revised: string, tokenize = tokenizeWords): DiffOperation[] {
  const [before, after] = [tokenize(current), tokenize(revised)];
  const operations: DiffOperation[] = [];
  let [i, j] = [0, 0];
  for (const step of diffLists(before, after)) {
    const value = step === 'added' ? after[j]! : before[i]!;
    if (step !== 'added') i++;
    if (step !== 'removed') j++;
    const change = step === 'same' ? {} : { [step]: true as const };
    const last = operations.at(-1);
    if (last && last.added === change.added && last.removed === change.removed) last.value += value;
    else operations.push({ value, ...change });
  }
  return operations;
}
