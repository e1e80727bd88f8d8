import { isUtf8 } from 'node:buffer';
import { createTextDecoder } from './create-text-decoder.js';
import { ENCODING_LETTERS, USUAL_LETTERS } from './encoding-letters.js';

/** How much of a file tells what it is. */
export const TELLING_BYTES = 65_536;

/** Words with letters beyond ASCII, each once; more of them cost time and tell nothing new. */
const SAMPLE_BYTES = 600;
/** What stands before the first such letter in its word tells as much. */
const WORD_BYTES = 20;

/** As usual in any language as punctuation. */
const USUAL_SIGN = /[“”„–—’‘…«»·•¿¡§©®™°±×÷²³¹¼½¾µ£€¥¢¶№\u00A0]/;
/** Signs of East Asia, and what has the width of its letters there: digits, Latin letters and blanks. */
const WIDE_SIGN = /[\u3000-\u3020\uFF01-\uFF60\uFFE5]/;

/**
 * What nobody writes so: there, another encoding has a letter for a sign, or a sign for a letter. Each begins with what is
 * odd, as looking for its neighbours first takes several times as long.
 */
const ODD_PLACES = [
  // "Ł45" for £45, "1ｽ" for 1½. But "10時" and "500р" are usual.
  /[À-ÖØ-öø-\u024F\uFF66-\uFF9F](?:(?<=\d.)(?!\p{L})|(?<!\p{L}.)(?=\d))/u,
  // "maj¹" for mają, "M„rz" for März, "³±ka" for łąka.
  /[¶№±×÷¼½¾¹¿¡£¥µ§©„‚](?<=\p{L}.)/u,
  /[“”‘°®«»†‡](?<=\p{L}.)(?=\p{L})/u,
  /[¶№±×÷¼½¾¹²³ªº£¥¢§™](?=[\p{L}¹²³¼½¾])/u,
  // "z³" for zł, but "m³" is usual; "Coº" for Coş, but "Nº"; "funci—n" for función, but "yes—no".
  /³(?<=[^\P{L}m].)/u,
  /[ªº](?<=\p{L}{2}.)/u,
  /[–—](?<=\p{L}{2}.)(?=[b-z](?!\p{L}))/u,
  // "je¿" for jeż, and "¿ó³ty" for żółty: what stands behind these signs begins like a word of Spanish.
  /[¿¡](?![\p{Lu}\d¿¡]|[a-z]?[aeiou]|[a-z][áéíóú]|[áéíóú][a-z]|[bcdfgpt][hlr]|ll|y\P{L})/u,
  // "Kè" for Kč, the money of Prague.
  /\bKè(?!\p{L})/u,
  // "CÖte" for Côte, and a single "ค" for €.
  /\p{Lu}(?<=\p{L}[^\0-\x7F])(?=\p{Ll})/u,
  /\p{Script=Thai}(?<!\p{Script=Thai}.)(?!\p{Script=Thai})/u,
];
const ODD_PLACE = new RegExp(ODD_PLACES.map(({ source }) => source).join('|'), 'gu');

/** Of these, hardly any stands beside a Latin letter within a word. */
const OTHER_ALPHABET =
  /[\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Thai}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3001-\u3020\uFF01-\uFF9F]/u;
const LATIN = /[a-z]/i;
/** "·asar" and "–amos", where another encoding has "¡Pasar" and "¡Vamos": East Asia has these signs as wide as two letters. */
const HALF_A_WORD = /(?<!\S)[·–—](?=[a-z])/;
/** The letters of which East Asia has thousands. */
const ONE_OF_THOUSANDS = /[\p{Script=Han}\p{Script=Hangul}]/u;
/** What an encoding has no sign for, or nobody writes. */
const NO_SIGN = /[\uFFFD\p{Co}\p{Cc}]/u;

/** How likely things are in a text that is read rightly, as logarithms. */
const LIKELIHOOD = {
  punctuation: Math.log(1 / 40),
  /** It counts as well, or an encoding that takes it for the second half of a letter would have to explain less. */
  plainLetter: Math.log(1 / 30),
  /** Such as "^" and "[". */
  plainSign: Math.log(1 / 300),
  /** Two letters that never meet, such as a capital behind a small one. */
  oddPair: Math.log(1 / 200),
  rareLetter: Math.log(1 / 3000),
  /** One that dictionaries know, and hardly anybody else. */
  oldLetter: Math.log(1 / 30_000),
  oddSign: Math.log(1 / 20_000),
  noSign: Math.log(1 / 1_000_000),
};

type Candidate = {
  encoding: string;
  likelihood: number;
  languages: Map<string, number>[];
  usual: ReadonlySet<string>;
};

/** Listed for the first file that needs them: that takes some milliseconds, and most files are in UTF-8. */
let candidates: readonly Candidate[] | undefined;

/**
 * The encoding of a text file, as `createTextDecoder` knows it, or null for what is no text. The beginning of a file is
 * enough; `isCut` says that the file goes on.
 */
export function findEncoding(file: Uint8Array, { isCut = false } = {}): string | null {
  const bytes = isCut ? withoutCutCharacter(file) : file;
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  if (first === 0xfe && second === 0xff) return 'utf-16be';
  const head = Buffer.from(bytes.buffer, bytes.byteOffset, Math.min(bytes.length, TELLING_BYTES));
  if (head.includes(0) || head.toString('latin1', 0, 5) === '%PDF-') return null;
  if (isUtf8(bytes)) return 'utf-8';
  // Long files may begin with plain English and tables of numbers.
  const start = Math.max(0, bytes.findIndex((byte) => byte > 0x7f) - WORD_BYTES);
  const telling = Buffer.from(bytes.subarray(start, start + TELLING_BYTES));
  return isMostlyUtf8(telling) ? 'utf-8' : guessEncoding(takeSample(telling));
}

function withoutCutCharacter(bytes: Uint8Array): Uint8Array {
  // In UTF-8 all bytes of a character but its first begin with the bits 10.
  let start = bytes.length - 1;
  while (start > bytes.length - 4 && (bytes[start]! & 0xc0) === 0x80) start -= 1;
  const first = bytes[start] ?? 0;
  const length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : first >= 0xc0 ? 2 : 1;
  return start + length > bytes.length ? bytes.subarray(0, start) : bytes;
}

/** Logs of several programs hold a few bytes of other encodings, which must not spoil all the rest. */
function isMostlyUtf8(bytes: Buffer): boolean {
  const signs = bytes.toString('utf8').match(/[^\0-\x7F]/gu) ?? [];
  const broken = signs.filter((sign) => sign === '\uFFFD').length;
  return signs.length > 5 * broken;
}

/** Only words with letters beyond ASCII. No second byte of an East Asian character lies below "@". */
function takeSample(bytes: Buffer): Buffer {
  const words = bytes.toString('latin1').split(/[^\d@-\xFF]+/);
  // The blank behind the last one shows where half a letter is left over.
  // A bill that says "£" in each line tells no more than one that says it once.
  const telling = [...new Set(words)]
    .filter((word) => /[\x80-\xFF]/.test(word))
    .map((word) => `${word} `)
    .join('');
  return Buffer.from(telling.slice(0, SAMPLE_BYTES), 'latin1');
}

function guessEncoding(sample: Buffer): string {
  let best = { encoding: 'windows-1252', score: -Infinity };
  candidates ??= listCandidates();
  for (const candidate of candidates) {
    const { encoding, likelihood } = candidate;
    const text = createTextDecoder(encoding).decode(sample, { stream: true });
    const score = rateText(text, candidate) + likelihood;
    if (score > best.score) best = { encoding, score };
  }
  return best.encoding;
}

function listCandidates(): Candidate[] {
  return Object.entries(ENCODING_LETTERS).map(([encoding, languages]) => ({
    encoding,
    likelihood: likelihoodOf(encoding),
    languages: languages.map(rankLetters),
    usual: listUsualLetters(encoding),
  }));
}

function rateText(text: string, { languages, usual }: Candidate): number {
  const others: string[] = [];
  let score = 0;
  let previous = '';
  for (const sign of text) {
    if (isOddPair(previous, sign)) score += LIKELIHOOD.oddPair;
    previous = sign;
    if (sign >= '\x80') others.push(sign === 'İ' ? sign : sign.toLowerCase());
    else if (!/[ \d]/.test(sign)) score += LATIN.test(sign) ? LIKELIHOOD.plainLetter : LIKELIHOOD.plainSign;
  }
  score += (text.match(ODD_PLACE)?.length ?? 0) * LIKELIHOOD.oddSign;
  if (usual.size > 0 && HALF_A_WORD.test(text)) score += LIKELIHOOD.oddPair;
  const fits = languages.map((language) =>
    others.reduce((sum, sign) => sum + (language.get(sign) ?? rateForeign(sign, usual)), 0),
  );
  return score + Math.max(...fits);
}

/** What the language itself does not need. */
function rateForeign(sign: string, usual: ReadonlySet<string>): number {
  if (USUAL_SIGN.test(sign) || WIDE_SIGN.test(sign)) return LIKELIHOOD.punctuation;
  if (ONE_OF_THOUSANDS.test(sign) && !usual.has(sign)) return LIKELIHOOD.oldLetter;
  if (/[\p{L}\p{M}]/u.test(sign)) return LIKELIHOOD.rareLetter;
  return NO_SIGN.test(sign) ? LIKELIHOOD.noSign : LIKELIHOOD.oddSign;
}

function isOddPair(first: string, second: string): boolean {
  return (
    (OTHER_ALPHABET.test(first) && LATIN.test(second)) ||
    (LATIN.test(first) && OTHER_ALPHABET.test(second)) ||
    // "¿adna" for żadna, but "¿qué": who writes in a hurry begins with a small letter.
    (first === '¿' && /[aeouyómnrw]/.test(second)) ||
    ((first > '\x7F' || second > '\x7F') && /\p{Ll}/u.test(first) && /\p{Lu}/u.test(second))
  );
}

/** Before its letters are known: most files come from Windows, and the most from Western Europe. */
function likelihoodOf(encoding: string): number {
  if (encoding === 'windows-1252') return Math.log(3);
  return /^(?:iso|koi8|ibm|mac|euc-jp)/.test(encoding) ? Math.log(1 / 50) : 0;
}

function listUsualLetters(encoding: string): ReadonlySet<string> {
  const block = USUAL_LETTERS[encoding];
  if (!block) return new Set();
  const pairs: number[] = [];
  for (let first = block.from; first <= block.to; first++) {
    for (let second = block.second; second < 0xff; second++) pairs.push(first, second);
  }
  return new Set(new TextDecoder(encoding).decode(Uint8Array.from(pairs)));
}

/** In all languages, a letter's share falls about with its rank. */
function rankLetters(letters: string): Map<string, number> {
  const shares = Array.from(letters, (_, rank) => 1 / (rank + 2));
  const total = shares.reduce((sum, share) => sum + share);
  return new Map(Array.from(letters, (letter, rank) => [letter, Math.log(shares[rank]! / total)]));
}
