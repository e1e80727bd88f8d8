import { readTurn } from '#shared/memory/turn-text.js';
import { cutText } from '#shared/texts/cut-text.js';
import { timeOf } from '#store/records/memory-entry.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { readQueryWords } from '#store/words/query-words.js';
import { isWithin, type TimeSpan } from './asked-time.js';

type Statement = {
  memory: FoundMemory;
  text: string;
  words: Set<string>;
  /** Those of them that the question holds as well, as one text. */
  askedWords: string;
};

/** Statements that answer to the same words of a question, and share so many of their own, are versions of one. */
const VERSION_SHARE = 0.5;
/** Those that follow are hardly ever looked at: after so many that differ, or so many altogether. */
const KEPT = 12;
const COMPARED = 60;
/** As much as is kept of what was said here. Imported messages may be whole books, and the user waits for this. */
const COMPARED_LENGTH = 2000;

/**
 * Of several versions of one statement, such as "my rate is 82 euro" and "my rate is 95 euro", the newest takes the place
 * of the best; if the question asks for a time, one from then. So a question that was asked again and again takes one place
 * too. The others stand behind all other memories: they may be of something else after all.
 */
export function putOldVersionsLast(
  memories: readonly FoundMemory[],
  question: string,
  askedTime: TimeSpan | undefined,
): FoundMemory[] {
  const asked = readWords(question);
  const kept: Statement[] = [];
  const older = new Set<FoundMemory>();
  let compared = 0;
  for (const memory of memories.slice(0, COMPARED)) {
    if (kept.length === KEPT) break;
    compared += 1;
    // What the user said: answers to like questions may well differ.
    const said = readTurn(memory.content)?.user ?? memory.content;
    const text = cutText(said, COMPARED_LENGTH);
    const words = readWords(text);
    const askedWords = [...words].filter((word) => asked.has(word)).sort();
    const statement = { memory, text, words, askedWords: askedWords.join(' ') };
    const other = kept.find((known) => isVersion(statement, known));
    if (!other) {
      kept.push(statement);
    } else if (isBetter(statement, other)) {
      older.add(other.memory);
      Object.assign(other, statement);
    } else {
      older.add(memory);
    }
  }
  return [
    ...kept.map(({ memory }) => memory),
    ...memories.slice(compared),
    ...memories.slice(0, compared).filter((memory) => older.has(memory)),
  ];

  function isBetter(statement: Statement, other: Statement): boolean {
    const [memory, otherMemory] = [statement.memory, other.memory];
    const preference =
      Number(isWithin(askedTime, memory)) - Number(isWithin(askedTime, otherMemory)) ||
      Number(isTelling(statement)) - Number(isTelling(other));
    return preference !== 0 ? preference > 0 : timeOf(memory) > timeOf(otherMemory);
  }

  /** Whether it tells something of its own, and does not only ask for the same. */
  function isTelling({ text }: Statement): boolean {
    return [...readWords(withoutQuestions(text))].some((word) => !asked.has(word));
  }
}

export function withoutQuestions(text: string): string {
  const sentences = text.split(/(?<=[.!?。！？؟\n])/);
  return sentences.filter((sentence) => !/[?？؟]$/.test(sentence)).join('');
}

export function readWords(text: string): Set<string> {
  return new Set(readQueryWords(text).map(({ stem }) => stem));
}

function isVersion({ words, askedWords }: Statement, other: Statement): boolean {
  if (!askedWords || askedWords !== other.askedWords) return false;
  const shared = [...words].filter((word) => other.words.has(word)).length;
  return shared / Math.max(words.size, other.words.size) >= VERSION_SHARE;
}
