import { createWorkSlices } from '#base/processes/work-slices.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { createConversationIndex } from '../records/search-indexes.js';
import { type QueryWord, readQueryWords } from '../words/query-words.js';
import { findForms } from '../words/weigh-words.js';
import { createWordReader } from '../words/word-part.js';
import { runAs } from './audience.js';
import { listMarks, type MarkedRecord, marksOf } from './marked-record.js';
import type { ToldPassage } from './told-passages.js';
import type { ToldCore } from './told-records.js';

export type AnsweredTurn = {
  question: string;
  answer: string;
  /** Its earlier answers come back in later ones. */
  conversationId?: string;
  /** Where the user was: all that is said there is as private. */
  place?: MarkedRecord;
};

/** To be kept among the data of the memory that the answer becomes. */
export type Repetition = {
  /** The marks of all that it repeats. */
  madeFrom: string[];
  /** By which words: the model reads them again with every later message of the conversation. */
  repeats: ToldPassage[];
};

/** So small a part of all memories may hold a word that tells something. */
const RARE_SHARE = 0.01;

/**
 * What an answer repeats of private things. A passage is repeated where the answer has a word of it that was not in the
 * question, and that programs outside hardly ever read elsewhere: "diabetes", a name, a number. A model is told much more than
 * it says, so all that it was told would hide nearly every answer.
 */
export async function findRepetition(
  core: ToldCore,
  told: readonly ToldPassage[],
  { question, answer, conversationId, place = {} }: AnsweredTurn,
): Promise<Repetition> {
  const { toLasting } = await core.readMarks();
  const earlier = conversationId ? await listEarlier(core, conversationId) : [];
  const passages = [...told, ...earlier].map(({ text, marks }) => ({ text, marks: toLasting(marks) }));
  const repeats = passages.length > 0 ? await findRepeats(core, passages, { question, answer }) : [];
  const marks = [...toLasting(listMarks([place])), ...repeats.flatMap((passage) => passage.marks)];
  return { madeFrom: [...new Set(marks)], repeats };
}

async function findRepeats(
  core: ToldCore,
  passages: readonly ToldPassage[],
  { question, answer }: Pick<AnsweredTurn, 'question' | 'answer'>,
): Promise<ToldPassage[]> {
  const { isTold = () => true } = await runAs('outside', core.current);
  const parts = await core.readParts();
  const most = RARE_SHARE * parts.reduce((sum, { entries, gaps }) => sum + entries.length - gaps, 0);
  const [asked, answered] = [question, answer].map(createWordTest);
  /** By their marks: a profile has few of them. */
  const repeats = new Map<string, { words: Set<string>; marks: readonly string[] }>();
  const slices = createWorkSlices();
  for (const { text, marks } of passages) {
    if (slices.isOver()) await slices.next();
    const { words } = repeats.get(marks.join()) ?? { words: new Set() };
    const isElsewhere = (entry: StoredEntry) =>
      isTold(entry) && !Array.from(marksOf(entry)).some((mark) => marks.includes(mark));
    for (const word of readQueryWords(text)) {
      const isNew = !words.has(word.stem) && answered!(word) && !asked!(word);
      if (isNew && !isHeldByMore(word, isElsewhere)) words.add(word.stem);
    }
    if (words.size > 0) repeats.set(marks.join(), { words, marks });
  }
  return Array.from(repeats.values(), ({ words, marks }) => ({ text: [...words].join(' '), marks }));

  function isHeldByMore(word: QueryWord, counts: (entry: StoredEntry) => boolean): boolean {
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

async function listEarlier(core: ToldCore, conversationId: string): Promise<ToldPassage[]> {
  const turns = (await core.current()).indexBy(createConversationIndex).get(conversationId);
  return turns.flatMap(({ content, data }) => {
    const { madeFrom, repeats } = recordOf(data);
    const passages = listOf(repeats)
      .map(recordOf)
      .map(({ text, marks }) => ({ text: textOf(text), marks: listOf(marks).map(String) }));
    const known = new Set(passages.flatMap(({ marks }) => marks));
    // What was said over something private is so in all its words.
    const others = listOf(madeFrom)
      .map(String)
      .filter((mark) => !known.has(mark));
    return others.length > 0 ? [...passages, { text: content, marks: others }] : passages;
  });
}

function createWordTest(text: string): (word: QueryWord) => boolean {
  const reader = createWordReader();
  reader.addText(text);
  const words = reader.finish();
  return (word) => findForms(words, word).length > 0;
}
