import { foldText, WORD } from '#shared/texts/fold-text.js';
import { isFormOf, NO_ENDING, type QueryWord, readQueryWords } from '../words/query-words.js';
import { ENGLISH } from './common-words/english.js';
import { FRENCH } from './common-words/french.js';
import { GERMAN } from './common-words/german.js';
import { SPANISH } from './common-words/spanish.js';

/** What to look for in other memories, to see whether they hold a word. */
export type SoughtWord = Pick<QueryWord, 'stem' | 'ending' | 'isInside'>;

/** Words in lower case and without accents, with how many in their language are more common. */
type Ranks = ReadonlyMap<string, number>;

/** What an answer says, read once for all that it may repeat. */
export type AnswerWords = {
  asked: readonly string[];
  /** Each word with the sentences that hold it. */
  places: ReadonlyMap<string, ReadonlySet<number>>;
  /** Missing where no list knows its language. */
  ranks?: Ranks;
};

/**
 * A word that is in no list gives something away alone, and one that is less common than so many others does so beside another
 * one in the same sentence.
 */
const TELLING_RANK = 300;
/** The language of a text is known where so many of its words are among its commonest. */
const COMMONEST = 1000;
const KNOWN_SHARE = 0.35;

const HALF = 1;
const WHOLE = 2;

/** "4,200", "4.200" and "4 200" are one number. */
const GROUPED_DIGITS = /(?<![\d.,])\d{1,3}(?:[.,'’ \u00a0\u202f]\d{3})+(?!\d)/g;

/** Numbers and measures in letters: every answer has some. */
const MEASURES: ReadonlySet<string> = new Set(
  (
    'half twice twenty thirty forty fifty sixty kilo euro dollar month halb halbe zweimal dreimal zwolf zwanzig dreissig vierzig ' +
    'funfzig monat monate monaten quinze vingt trente quarante cinquante mois aujourd hui quince veinte treinta ' +
    'cuarenta cincuenta mes mese'
  ).split(' '),
);

/** Everybody knows these words, and yet they give something away alone; by their beginnings. */
const TELLING_WORDS = new RegExp(
  `^(?:${(
    'cancer tumo pregnan miscarr abort depress suicid addict alcohol drugs cocain sober rehab therap psychi bipolar ' +
    'autis dement diagnos surger divorc affair gay$ lesbian bisex transgen adopt debt bankrupt salar inherit fraud ' +
    'arrest prison jail convict lawsuit harass rape abuse resign dismiss evict ' +
    'krebs schwanger fehlgeb abtreib sucht$ suchtig alkohol drogen entzug operation scheidung affare schwul lesb ' +
    'schulden insolv gehalt$ erbschaft erbe$ betrug verhaft gefangnis haft$ vorbestraf klage$ belastig vergewalt ' +
    'missbrauch kundig ' +
    'enceinte avort fausse$ cancereu drogue alcool desintox operer divorce homosex dettes faillite salaire herit fraude ' +
    'prison plainte harcel viol$ violee licenci demission expuls ' +
    'embaraz aborto depresi suicidi adicci droga divorci amante$ homosex lesbiana deuda quiebra sueldo herencia fraude ' +
    'carcel detenid denuncia acoso violacion abuso despid dimit dimisi desahuci'
  )
    .split(' ')
    .join('|')})`,
);

const languages: readonly Ranks[] = [ENGLISH, GERMAN, FRENCH, SPANISH].map(rankWords);

function rankWords(list: string): Ranks {
  const ranks = new Map<string, number>();
  for (const [rank, word] of list.trim().split(/\s+/).entries()) {
    const folded = foldText(word);
    if (!ranks.has(folded)) ranks.set(folded, rank);
  }
  return ranks;
}

export function readAnswerWords({ question, answer }: { question: string; answer: string }): AnswerWords {
  const places = new Map<string, Set<number>>();
  for (const [place, sentence] of answer.split(/(?<=[.!?;…])\s+|\n+/).entries()) {
    for (const word of readWords(sentence)) {
      const known = places.get(word);
      if (known) known.add(place);
      else places.set(word, new Set([place]));
    }
  }
  return { asked: [...new Set(readWords(question))], places, ranks: findRanks([...places.keys()]) };
}

/**
 * The words by which an answer repeats a passage, none if it does not: one that is rare in its language, or two less common
 * ones in one sentence. No meaning is seen here: what is told in other words gets through. `isPublic` tells whether programs
 * outside often read a word elsewhere, by which it says less; where the language is not known, it alone decides.
 */
export function findRepeatedWords(
  { asked, places, ranks }: AnswerWords,
  passage: string,
  isPublic: (word: SoughtWord) => boolean,
): string[] {
  const told = readWords(passage);
  const known = [ranks, findRanks(told)].filter((list) => list !== undefined);
  const publicWorth = known.length > 0 ? HALF : 0;
  const answered = [...places.keys()];
  const sums = new Map<number, { sum: number; words: string[] }>();
  for (const word of readQueryWords(spellOut(passage))) {
    const found = answered.filter((each) => isFormOf(each, word));
    if (found.length === 0 || asked.some((each) => isFormOf(each, word))) continue;
    const rarity = weighForms([...found, ...told.filter((each) => isFormOf(each, word))], known);
    const sought = word.isInside ? [word] : found.map((stem) => ({ stem, ending: NO_ENDING }));
    const worth = rarity > publicWorth && sought.every(isPublic) ? publicWorth : rarity;
    if (worth === 0) continue;
    for (const place of new Set(found.flatMap((each) => [...places.get(each)!]))) {
      const { sum, words } = sums.get(place) ?? { sum: 0, words: [] };
      sums.set(place, { sum: sum + worth, words: [...words, found[0]!] });
    }
  }
  const repeated = [...sums.values()].filter(({ sum }) => sum >= WHOLE);
  return [...new Set(repeated.flatMap(({ words }) => words))];
}

function readWords(text: string): string[] {
  const words = spellOut(text.normalize('NFC')).match(WORD) ?? [];
  return words.map((word) => foldText(word.toLowerCase()));
}

/** The lists hold "does" and "lorsque". The "doesn" of "doesn't" and the "lorsqu" of "lorsqu'il" would pass for rare words. */
function spellOut(text: string): string {
  return text
    .replace(/n['’]t(?!\p{L})/giu, ' not')
    .replace(/(?:jus)?qu['’]/giu, 'que ')
    .replace(GROUPED_DIGITS, (number) => number.replace(/\D/g, ''));
}

/** How many words are more common. */
function findRank(ranks: Ranks, word: string): number {
  return ranks.get(word) ?? Infinity;
}

/** The list of the language that a text is written in. */
function findRanks(words: readonly string[]): Ranks | undefined {
  // The short ones are those of many languages.
  const telling = words.filter((word) => word.length > 2);
  const counts = languages.map((ranks) => telling.filter((word) => findRank(ranks, word) < COMMONEST).length);
  const most = Math.max(...counts);
  return most >= KNOWN_SHARE * telling.length ? languages[counts.indexOf(most)] : undefined;
}

function weighForms(forms: readonly string[], known: readonly Ranks[]): number {
  if (/\p{N}/u.test(forms[0]!)) return weighNumber(forms[0]!);
  const all = forms.flatMap((form) => [form, form.replace(/s$/, '')]);
  if (all.some((form) => MEASURES.has(form))) return 0;
  if (forms.some((form) => TELLING_WORDS.test(form))) return WHOLE;
  const rank = Math.min(...all.flatMap((form) => known.map((ranks) => findRank(ranks, form))));
  if (rank < TELLING_RANK) return 0;
  return rank < Infinity ? HALF : WHOLE;
}

/** "07700" and "B12" tell something alone, years and round numbers only beside another word. */
function weighNumber(number: string): number {
  if (/\p{L}/u.test(number) || number.length > 4) return WHOLE;
  if (number.length < 2) return 0;
  const isUsual =
    number.length === 2 || /^(?:19|20)\d\d$/.test(number) || (number.length === 3 && /[05]$/.test(number));
  return isUsual ? HALF : WHOLE;
}
