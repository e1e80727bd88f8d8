import { createWorkSlices } from '../base/processes/work-slices.js';
import { runAs } from './audience.js';
import { marksOf } from './marked-record.js';
import type { StoredEntry } from './memory-entry.js';
import { type QueryWord, readQueryWords } from './query-words.js';
import type { ToldPassage } from './told-passages.js';
import type { ToldCore } from './told-records.js';
import { findForms } from './words/weigh-words.js';
import { createWordReader } from './words/word-part.js';

/** So small a part of all memories may hold a word that tells something. */
const RARE_SHARE = 0.01;

/**
 * The marks of what an answer repeats, to be kept as its `madeFrom`. A passage is repeated where the answer has a word of it
 * that was not in the question, and that programs outside hardly ever read elsewhere: "diabetes", a name, a number. A model is
 * told much more than it says, so all that it was told would hide nearly every answer.
 */
export async function findRepeatedMarks(
  core: ToldCore,
  passages: readonly ToldPassage[],
  { question, answer }: { question: string; answer: string },
): Promise<string[]> {
  if (passages.length === 0) return [];
  const { isTold = () => true } = await runAs('outside', core.current);
  const parts = await core.readParts();
  const most = RARE_SHARE * parts.reduce((sum, { entries, gaps }) => sum + entries.length - gaps, 0);
  const [asked, answered] = [question, answer].map(createWordTest);
  const repeated = new Set<string>();
  const slices = createWorkSlices();
  for (const { text, marks } of passages) {
    if (slices.isOver()) await slices.next();
    if (marks.every((mark) => repeated.has(mark))) continue;
    const isElsewhere = (entry: StoredEntry) =>
      isTold(entry) && !Array.from(marksOf(entry)).some((mark) => marks.includes(mark));
    const tells = (word: QueryWord) =>
      answered!(word) && !asked!(word) && !isHeldByMore(word, most, isElsewhere);
    if (readQueryWords(text).some(tells)) for (const mark of marks) repeated.add(mark);
  }
  return [...repeated];

  function isHeldByMore(word: QueryWord, most: number, counts: (entry: StoredEntry) => boolean): boolean {
    let holders = 0;
    for (const { words, entries } of parts) {
      for (const form of findForms(words, word)) {
        for (let use = words.textStarts[form]!; use < words.textStarts[form + 1]!; use++) {
          const entry = entries[words.texts[use]!];
          if (entry && counts(entry)) holders += 1;
          if (holders > most) return true;
        }
      }
    }
    return false;
  }
}

function createWordTest(text: string): (word: QueryWord) => boolean {
  const reader = createWordReader();
  reader.addText(text);
  const words = reader.finish();
  return (word) => findForms(words, word).length > 0;
}
