import { isFormOf, readQueryWords } from '../../../src/backend/common/query-words.js';
import { foldText, WORD } from '../../../src/backend/common/words/fold-letters.js';
import { cutText } from '../../../src/shared/cut-text.js';

const SNIPPET_LENGTH = 400;
/** The beginning tells what a turn was about, also when the passage that matters lies further back. */
const BEGINNING_LENGTH = 120;
const PASSAGE_LENGTH = SNIPPET_LENGTH - BEGINNING_LENGTH;
/** What stands before the first matching word belongs to it. */
const LEAD_LENGTH = 60;

type Match = { place: number; word: number };

/** What the model reads of a long memory: its beginning, or that and the passage which shares most with the question. */
export function cutSnippet(text: string, question: string): string {
  if (text.length <= SNIPPET_LENGTH) return text;
  const beginning = `${cutText(text, SNIPPET_LENGTH)}…`;
  const matches = findMatches(text, question);
  const countFrom = (start: number, length: number) =>
    new Set(matches.filter(({ place }) => place >= start && place < start + length).map(({ word }) => word))
      .size;
  let best = { start: 0, count: countFrom(0, SNIPPET_LENGTH) };
  for (const { place } of matches) {
    const start = Math.max(BEGINNING_LENGTH, place - LEAD_LENGTH);
    const count = countFrom(start, PASSAGE_LENGTH);
    if (count > best.count) best = { start, count };
  }
  if (best.start === 0) return beginning;
  const start = text.indexOf(' ', best.start) + 1;
  return `${cutText(text, BEGINNING_LENGTH)}… …${cutText(text.slice(start), PASSAGE_LENGTH)}…`;
}

/** Where the words of the question stand. */
function findMatches(text: string, question: string): Match[] {
  const words = readQueryWords(question);
  return [...text.matchAll(WORD)].flatMap(({ 0: found, index }) => {
    const word = words.findIndex((wanted) => isFormOf(foldText(found), wanted));
    return word < 0 ? [] : { place: index, word };
  });
}
