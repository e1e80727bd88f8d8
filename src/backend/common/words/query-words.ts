import { segmentWords } from '#base/text/segment-words.js';
import { foldText, joinLetters, WORD } from '#shared/texts/fold-text.js';

/** A word to look for, by the part that all its forms share, in lower case and without accents. */
export type QueryWord = {
  stem: string;
  /** How its forms may go on; in any way without it. */
  ending?: Ending;
  /** It may stand anywhere in a run of letters, since its script puts no blanks between words. */
  isInside?: true;
  /** How such a run looks, where only a few words are written as one with the next. */
  run?: RegExp;
  /** How much it says of what a text is about: in every language the long words say more. */
  worth: number;
};

/** Whether a word may end with what stands between two places of a text. To cut it out would cost a search too much. */
type Ending = (text: string, start: number, end: number) => boolean;

type Stem = Omit<QueryWord, 'worth'>;

/** So many words tell what a long text is about. */
const MAX_WORDS = 50;
const SHORTEST_WORD = 3;
/** "TV", "M4" and "82" say more than other words of two letters, and so does a name such as "Li". */
const TELLING_PAIR = /^(\p{Lu}\p{Lu}|\p{L}\p{N}|\p{N}[\p{L}\p{N}])$/u;
/** Long words count by their beginning, so that "seasick" finds "seasickness". */
const STEM_LENGTH = 6;
/** One "Lyon" among many other words tells which memories are meant. */
const NAME_WORTH = 24;

/**
 * They stand in every question and say nothing of what it is about; the first two name the speakers in every stored
 * turn. The short ones are those of several languages.
 */
const COMMON_WORDS = new Set(
  (
    'user assistant ' +
    'add all and any are ask bad big but buy can did end far few fix for get got had has her him his how its let lot ' +
    'may new nor not now off old one our out own per put say see set she the too try two use via was way who why yes ' +
    'yet you aus auf bei bin bis das dem den der des die dir ein für hat ich ihm ihn ihr ist mal man mir mit nun nur ' +
    'sei sie und uns vom von vor wer wie wir zum zur aux est les lui mes moi mon par pas que qui ses sur ton une con ' +
    'del esa ese eso fue hay las los mis muy por ser soy sus tus una che gli mio non dat een het hoe van wat ' +
    'about after again also always another anything because been before being best could does doing during each ' +
    'earlier even ever every explain find from gave give going good have having help here into just know last like ' +
    'list made make many maybe mean mention mentioned more most much must need only other over please really recall ' +
    'recommend remember right said same show should simple some something still such suggest take talk talked tell ' +
    'than thank thanks that their them then there these they thing things think this those time told under until very ' +
    'want were what when where which while will with without would write your yours decide decided mein meine quel quelle ' +
    'aber auch beim damit dann dass diese dieser eine einem einen einer habe haben hatte kein keine nicht noch oder schon ' +
    'über wann warum wegen welche wurde entschieden avec avons cette dans décidé pour pourquoi quand sont ' +
    '我 你 他 她 它 我的 你的 我在 我们 你们 他们 的 是 了 在 有 没有 不 和 也 就 都 很 吗 要 去 说 会 能 用 叫 这 那 哪 谁 几 个 一 样 ' +
    '这个 那个 一个 哪个 哪里 什么 怎么 怎样 多少 可以 今天 知道 告诉 私 僕 何 教え ' +
    'هل كيف متى أين ماذا لماذا هذا هذه ذلك الذي التي على إلى عند كان كانت أنا أنت نحن ' +
    'ฉัน ผม คุณ อะไร ที่ไหน เป็น ไหม ของ ที่ และ ได้ 어디 무엇 뭐가 제가 저는 나는 내가 주세'
  ).split(' '),
);

/** In these scripts no blanks stand between the words. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
/** Each word of a piece comes with a copy of the whole piece, which a long text without any marks would not survive. */
const UNSPACED_PIECES = /.{1,500}/gsu;
const HAN = /\p{Script=Han}/u;
const HIRAGANA_ONLY = /^\p{Script=Hiragana}+$/u;
const HANGUL = /\p{Script=Hangul}/u;
/** The end of many words tells their number or case, as of "Казань". */
const CHANGING_LETTER = /[aeiouyаеиоуыьюя]$/;
const FEW_LETTERS = /^\p{L}{0,3}$/u;
const JOINING = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;
/** "And", "to", "in" and "the" of Arabic and Hebrew, as `foldText` spells them. */
const JOINED_WORDS = '(?:[وف]?(?:[بک]?ال|لل|[بلک])?|[והבלמשכ]{0,3})';
const ARTICLE = /^(?:[وف]?(?:[بک]?ال|لل)|ה)(?=.{3})/u;
/** Hardly any vowels are written there, so that these say as much as six letters elsewhere. */
const JOINING_STEM_LENGTH = 4;
const [LETTER_A, LETTER_Z] = [0x61, 0x7a];

export const NO_ENDING: Ending = (_text, start, end) => start === end;
const PLURAL_ENDING: Ending = (text, start, end) =>
  start === end || (end - start === 1 && text[start] === 's');
const SHORT_ENDING: Ending = (text, start, end) => {
  // Most endings have plain letters alone, which are told sooner than the pattern is asked.
  for (let place = start; place < end; place++) {
    const unit = text.charCodeAt(place);
    if (unit < LETTER_A || unit > LETTER_Z) return FEW_LETTERS.test(text.slice(start, end));
  }
  return end - start <= 3;
};
const CITY_ENDING: Ending = (text, start, end) =>
  text[start] === 'y'
    ? SHORT_ENDING(text, start + 1, end)
    : text.startsWith('ie', start) && SHORT_ENDING(text, start + 2, end);

/** The words that tell what a text is about, those that say most first. */
export function readQueryWords(text: string): QueryWord[] {
  const words = new Map<string, QueryWord>();
  const whole = joinLetters(text.normalize('NFC'));
  for (const { 0: run, index } of whole.matchAll(/[\p{L}\p{M}\p{Nd}\p{Nl}₀-₉\u00ad\u200c]+/gu)) {
    const word = run.toLowerCase();
    // At the beginning of a sentence every word has a capital.
    const isName =
      /^\p{Lu}/u.test(run) && /[\p{L}\p{N},] $/u.test(whole.slice(Math.max(0, index - 2), index));
    const isShortName = run.length < SHORTEST_WORD && (isName ? run.length > 1 : TELLING_PAIR.test(run));
    for (const found of UNSPACED.test(word) ? readUnspaced(word) : readSpaced(word, isShortName)) {
      const { stem } = found;
      const worth = Math.max(isName ? NAME_WORTH : stem.length, words.get(stem)?.worth ?? 0);
      words.set(stem, { ...found, worth });
    }
  }
  return [...words.values()].sort((a, b) => b.worth - a.worth).slice(0, MAX_WORDS);
}

/** Whether a word, in lower case and without accents, is a form of the one that is looked for. */
export function isFormOf(word: string, { stem, ending, isInside, run }: QueryWord): boolean {
  if (isInside) return run ? run.test(word) : word.includes(stem);
  return word.startsWith(stem) && (ending?.(word, stem.length, word.length) ?? true);
}

/** How many of the words a text holds in one of their forms, for short texts of which no index is kept. */
export function countHeld(text: string, words: readonly QueryWord[]): number {
  const folded = foldText(text);
  // Most texts hold none of them, which is told much sooner than their words are listed.
  const likely = words.filter(({ stem }) => folded.includes(stem));
  const own = likely.length > 0 ? (folded.match(WORD) ?? []) : [];
  return likely.filter((word) => own.some((each) => isFormOf(each, word))).length;
}

function readUnspaced(run: string): Stem[] {
  return (
    (run.match(UNSPACED_PIECES) ?? [])
      .flatMap((piece) => Array.from(segmentWords(piece), ({ segment }) => segment))
      .filter((word) => !COMMON_WORDS.has(word) && (HAN.test(word) || word.length >= SHORTEST_WORD))
      // What Japanese writes in these letters alone is mostly grammar.
      .filter((word) => !HIRAGANA_ONLY.test(word))
      .map((word) => ({ stem: foldText(word), isInside: true }))
  );
}

function readSpaced(word: string, isShortName: boolean): Stem[] {
  const isKorean = HANGUL.test(word);
  // Korean joins its particles to words of mostly two syllables.
  const found = isKorean ? { stem: word.slice(0, 2) } : splitWord(foldText(word));
  const isTelling = isKorean || isShortName || found.stem.length >= SHORTEST_WORD;
  return isTelling && !COMMON_WORDS.has(word) && !COMMON_WORDS.has(found.stem) ? [found] : [];
}

/** What all forms of a word begin with, and how they may go on. */
function splitWord(word: string): Stem {
  if (/\p{N}/u.test(word)) return { stem: word, ending: NO_ENDING };
  if (JOINING.test(word)) return splitJoined(word);
  const [, city] = /^(.{3,4})(?:ies?|y)$/.exec(word) ?? [];
  if (city) return { stem: city, ending: CITY_ENDING };
  const singular = word.length > SHORTEST_WORD ? word.replace(/(?<=x|ch|sh|ss)es$|(?<!s)s$/, '') : word;
  // A "car" is neither a card nor a career, but "cars" are meant as well.
  if (singular.length <= SHORTEST_WORD) return { stem: singular, ending: PLURAL_ENDING };
  if (singular.length === SHORTEST_WORD + 1) return { stem: singular, ending: SHORT_ENDING };
  return {
    stem:
      singular.length > STEM_LENGTH ? singular.slice(0, STEM_LENGTH) : singular.replace(CHANGING_LETTER, ''),
  };
}

/** "الحديقة" is the garden, and "حديقتي" mine: the last letter of the word changes before an ending. */
function splitJoined(word: string): Stem {
  const stem = word
    .replace(ARTICLE, '')
    .slice(0, JOINING_STEM_LENGTH)
    .replace(/(?<=.{3})[ةה]$/u, '');
  const ending = stem.length < JOINING_STEM_LENGTH ? '.{0,3}$' : '';
  return { stem, isInside: true, run: new RegExp(`^${JOINED_WORDS}${stem}${ending}`, 'u') };
}
