import { createWorkSlices } from '#base/processes/work-slices.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { findForms } from '../words/weigh-words.js';
import { runAs } from './audience.js';
import { listMarks, type MarkedRecord, marksOf } from './marked-record.js';
import { findRepeatedWords, readAnswerWords, type SoughtWord } from './repeated-words.js';
import type { ToldPassage } from './told-passages.js';
import type { ToldCore } from './told-records.js';

export type AnsweredTurn = {
  question: string;
  answer: string;
  /** An AI has written the question: it may repeat private things as the answer may. */
  isAskedByAi?: boolean;
  /** What its earlier answers have repeated may come back in this one. */
  conversationId?: string;
  turnId?: string;
  /** Where the user was: all that is said there is as private. */
  place?: MarkedRecord;
};

/** To be kept among the data of the memory that the answer becomes. */
export type Repetition = {
  /** The marks of all that it repeats. */
  madeFrom: string[];
  /** The words by which it repeats them: the model reads these again with every later message of the conversation. */
  repeats: ToldPassage[];
};

/** A word that more of the memories of programs outside hold than this part, or than a few, says less of private things. */
const PUBLIC_SHARE = 0.01;
const FEW_HOLDERS = 2;

/**
 * What an answer repeats of private things, by the rule of `repeated-words.ts`. A model is told much more than it says, so
 * all that it was told would hide nearly every answer.
 */
export async function findRepetition(
  core: ToldCore,
  told: readonly ToldPassage[],
  { question, answer, isAskedByAi, conversationId, place = {} }: AnsweredTurn,
): Promise<Repetition> {
  const { toLasting } = await core.readMarks();
  const earlier = conversationId ? await listEarlier(core, conversationId) : [];
  const passages = [...told, ...earlier].map(({ text, marks }) => ({ text, marks: toLasting(marks) }));
  const said = isAskedByAi ? { question: '', answer: `${question}\n\n${answer}` } : { question, answer };
  const repeats = await findRepeats(core, passages, said);
  const marks = [...toLasting(listMarks([place])), ...repeats.flatMap((passage) => passage.marks)];
  return { madeFrom: [...new Set(marks)], repeats };
}

/** The words by which a text repeats these passages. */
async function findRepeats(
  core: ToldCore,
  passages: readonly ToldPassage[],
  said: Pick<AnsweredTurn, 'question' | 'answer'>,
): Promise<ToldPassage[]> {
  if (passages.length === 0) return [];
  const { isHeldByMany } = await createHolderCount(core);
  const answer = readAnswerWords(said);
  /** The repeated words, joined for passages with the same marks: a profile has few of these. */
  const repeats = new Map<string, { words: Set<string>; marks: readonly string[] }>();
  const slices = createWorkSlices();
  for (const { text, marks } of passages) {
    if (slices.isOver()) await slices.next();
    const repeated = findRepeatedWords(answer, text, (word) => isHeldByMany(word, marks));
    if (repeated.length === 0) continue;
    const { words } = repeats.get(marks.join()) ?? { words: new Set() };
    for (const word of repeated) words.add(word);
    repeats.set(marks.join(), { words, marks });
  }
  return Array.from(repeats.values(), ({ words, marks }) => ({ text: [...words].join(' '), marks }));
}

/** Tells which words programs outside often read in memories that do not have the same marks. */
async function createHolderCount(core: ToldCore) {
  const { isTold = () => true } = await runAs('outside', core.current);
  const parts = await core.readParts();
  const total = parts.reduce((sum, { entries, gaps }) => sum + entries.length - gaps, 0);
  const most = Math.max(FEW_HOLDERS, PUBLIC_SHARE * total);

  function isHeldByMany(word: SoughtWord, marks: readonly string[]): boolean {
    const isElsewhere = (entry: StoredEntry) =>
      isTold(entry) && !Array.from(marksOf(entry)).some((mark) => marks.includes(mark));
    let holders = 0;
    for (const { words, entries } of parts) {
      for (const form of findForms(words, { ...word, worth: 0 })) {
        for (let use = words.textStarts[form]!; use < words.textStarts[form + 1]!; use++) {
          const entry = entries[words.texts[use]!];
          if (entry && isElsewhere(entry)) holders += 1;
          if (holders > most) return true;
        }
      }
    }
    return false;
  }

  return { isHeldByMany };
}

async function listEarlier(core: ToldCore, conversationId: string): Promise<ToldPassage[]> {
  const turns = (await core.current()).indexBy(createExchangeIndex).get(conversationId);
  return turns.flatMap(({ content, data }) => {
    const { madeFrom, repeats } = recordOf(data);
    const passages = listOf(repeats)
      .map(recordOf)
      .map(({ text, marks }) => ({ text: textOf(text), marks: listOf(marks).map(String) }));
    const known = new Set(passages.flatMap(({ marks }) => marks));
    // For marks that no repeated word explains, such as those of a private project, all that was said counts.
    const others = listOf(madeFrom)
      .map(String)
      .filter((mark) => !known.has(mark));
    return others.length > 0 ? [...passages, { text: content, marks: others }] : passages;
  });
}
