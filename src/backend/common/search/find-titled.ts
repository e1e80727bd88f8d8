import { createWorkSlices } from '#base/processes/work-slices.js';
import { foldText } from '#shared/texts/fold-text.js';
import { findWord, markTextsWith } from '../words/find-words.js';
import { isFormOf, type QueryWord, readQueryWords } from '../words/query-words.js';
import type { TextPart } from '../words/text-part.js';
import { joinWords, type Named, readTitle } from '../words/title-part.js';
import { findForms } from '../words/weigh-words.js';
import type { WordPart } from '../words/word-part.js';

type Parts = readonly Pick<TextPart, 'titles'>[];

/** In these scripts no blank tells where a title begins. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;
/** Of a limited length, or a long text with many apostrophes would take half a second. */
const QUOTED = /(?<![\p{L}\p{N}])["'«»「『](.{1,200}?)["'«»」』](?![\p{L}\p{N}])/gu;
/** A single word is said by chance, unless it stands between quotation marks, and two are beside others ("house plans"). */
const LEAST_WORDS = 2;
const LEAST_BESIDE_OTHERS = 3;

/** The conversations that a text is about, by their whole titles: they stand between quotation marks, or are most of it. */
export async function findNamed(parts: Parts, text: string): Promise<Named[]> {
  const quoted = new Set(Array.from(foldText(text).matchAll(QUOTED), ([, part]) => joinWords(part!)));
  const beginnings = [...quoted].map((name) => name.split(' ', 1)[0]!);
  const words = readQueryWords(text);
  const telling = listFirst(words);
  const isContained = createContainedCheck(text, words);
  return pick(
    parts,
    (part) => [
      ...beginnings.flatMap((word) => findWord(part, word)),
      ...telling.flatMap((word) => findForms(part, word)),
    ],
    (name) => quoted.has(name) || isContained(name),
  );
}

/** The conversations whose titles hold all words of a text that tell what it is about. */
export async function findHolding(parts: Parts, text: string): Promise<Named[]> {
  const words = readQueryWords(text);
  const [first] = words;
  if (!first) return [];
  return pick(
    parts,
    (part) => findForms(part, first),
    (name) => {
      const own = name.split(' ');
      return words.every((word) => own.some((each) => isFormOf(each, word)));
    },
  );
}

/** The conversations whose names hold one of the words that `findWords` answers, and are meant. */
async function pick(
  parts: Parts,
  findWords: (part: WordPart) => number[],
  isMeant: (name: string) => boolean,
): Promise<Named[]> {
  const found: Named[] = [];
  const slices = createWorkSlices();
  for (const { titles } of parts) {
    if (slices.isOver()) await slices.next();
    const numbers: number[] = [];
    markTextsWith(titles.words, findWords(titles.words), new Uint8Array(titles.ends.length), 1, numbers);
    for (const number of numbers) {
      const named = readTitle(titles, number);
      if (isMeant(named.name)) found.push(named);
    }
  }
  return found;
}

/** So many of the words that a title with none of them cannot be most of the text. */
function listFirst(words: readonly QueryWord[]): QueryWord[] {
  const half = sumWorth(words) / 2;
  return words.filter((_, place) => sumWorth(words.slice(place)) >= half);
}

/** Tells whether a text contains a whole title that is most of it. */
function createContainedCheck(text: string, words: readonly QueryWord[]): (name: string) => boolean {
  const worth = sumWorth(words);
  const whole = ` ${joinWords(text)} `;
  const said = whole.trim().split(' ');
  // To look for each of many titles in a long text would take a second.
  const pairs = new Set(said.map((word, place) => `${word} ${said[place + 1]}`));
  return (name) => {
    const isThere = UNSPACED.test(name)
      ? whole.includes(name)
      : pairs.has(name.split(' ', 2).join(' ')) && whole.includes(` ${name} `);
    if (!isThere) return false;
    const own = words.filter((word) => name.split(' ').some((each) => isFormOf(each, word)));
    const least = own.length === words.length ? LEAST_WORDS : LEAST_BESIDE_OTHERS;
    return own.length >= least && sumWorth(own) >= worth / 2;
  };
}

const sumWorth = (words: readonly QueryWord[]) => words.reduce((sum, { worth }) => sum + worth, 0);
