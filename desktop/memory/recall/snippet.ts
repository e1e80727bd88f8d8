import { cutText, cutToWord } from '#shared/texts/cut-text.js';
import { foldText, WORD } from '#shared/texts/fold-text.js';
import { isFormOf, readQueryWords } from '#store/words/query-words.js';

const SNIPPET_LENGTH = 400;
/** The beginning tells what a turn was about, also when the passage that matters lies further back. */
const BEGINNING_LENGTH = 200;
const PASSAGE_LENGTH = SNIPPET_LENGTH - BEGINNING_LENGTH;
/** What stands before the first matching word belongs to it. */
const LEAD_LENGTH = 40;
/** Words of the question that say little, such as "recommend", still lead to the passage that answers it. */
const TELLING_WEIGHT = 3;
const STEM_LENGTH = 5;
/** Whole books are pasted into chats, and the user waits for this. */
const SEARCHED_LENGTH = 20_000;
/** A passage has no room for more. */
const MAX_MATCHES = 50;

type Match = { place: number; word: string; weight: number };

/** What the model reads of a long memory: its beginning, and what follows or the passage that fits the question best. */
export function cutSnippet(text: string, question: string): string {
  if (text.length <= SNIPPET_LENGTH) return text;
  const matches = findMatches(text, question);
  let best = { start: BEGINNING_LENGTH, weight: weighPassage(matches, BEGINNING_LENGTH) };
  for (const [number, { place }] of matches.entries()) {
    const weight = weighPassage(matches.slice(number, number + MAX_MATCHES), place - LEAD_LENGTH);
    if (weight > best.weight) best = { start: place - LEAD_LENGTH, weight };
  }
  if (best.start === BEGINNING_LENGTH) return `${cutText(text, SNIPPET_LENGTH)}…`;
  const passage = cutToWord(text, best.start, LEAD_LENGTH);
  return `${cutText(text, BEGINNING_LENGTH)}… …${cutText(passage, PASSAGE_LENGTH)}…`;
}

/** A word that stands there twice counts once. */
function weighPassage(matches: Match[], start: number): number {
  const weights = new Map<string, number>();
  for (const { place, word, weight } of matches) {
    if (place >= start && place < start + PASSAGE_LENGTH) weights.set(word, weight);
  }
  return [...weights.values()].reduce((sum, weight) => sum + weight, 0);
}

/** Where the words of the question stand behind the beginning. */
function findMatches(text: string, question: string): Match[] {
  const telling = readQueryWords(question);
  const others = new Set(
    [...question.matchAll(WORD)]
      // "µg/L" has none but short ones.
      .filter(([word]) => word.length >= STEM_LENGTH || telling.length === 0)
      .map(([word]) => foldText(word).slice(0, STEM_LENGTH)),
  );
  const searched = text.slice(0, SEARCHED_LENGTH);
  const matches = [...searched.matchAll(WORD)].flatMap(({ 0: found, index }): Match[] => {
    const word = foldText(found);
    const wanted = telling.filter((other) => isFormOf(word, other));
    if (wanted.length > 0) {
      // Several words may stand in a run of Chinese.
      return wanted
        .map(({ stem }) => ({ place: index + word.indexOf(stem), word: stem, weight: TELLING_WEIGHT }))
        .sort((a, b) => a.place - b.place);
    }
    const stem = word.slice(0, STEM_LENGTH);
    return others.has(stem) ? [{ place: index, word: stem, weight: 1 }] : [];
  });
  return matches.filter(({ place }) => place >= BEGINNING_LENGTH + LEAD_LENGTH);
}
