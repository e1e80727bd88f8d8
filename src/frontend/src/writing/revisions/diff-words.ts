import { diffLists } from '#lib/documents/diff-lists.js';

type DiffOperation = { value: string; added?: true; removed?: true };

/** An accent belongs to its letter, and the parts of an emoji, such as a flag or 👩‍🚀, to each other. */
const TOKEN = /(?:\w\p{M}*)+|\s+|\p{RI}{2}|[^\w\s](?:\u200D[^\w\s]|[\p{M}\p{Emoji_Modifier}])*/gu;

/** Words, runs of white space, and other single characters. Joined they give the text back. */
export function tokenizeWords(text: string): string[] {
  return text.match(TOKEN) ?? [];
}

/** What turns one text into the other, in the order of the text. */
export function diffWords(current: string, revised: string): DiffOperation[] {
  const [before, after] = [tokenizeWords(current), tokenizeWords(revised)];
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
