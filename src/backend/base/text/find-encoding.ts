import { isUtf8 } from 'node:buffer';
import { ENCODING_LETTERS } from './encoding-letters.js';

/** How much of a file tells what it is. */
export const TELLING_BYTES = 65_536;

/** Words with letters beyond ASCII; more of them cost time and tell nothing new. */
const SAMPLE_BYTES = 2000;

const PUNCTUATION = new Set('“”„–—’‘…«»°§€©®·•\u00A0、。，（）！？：；「」');
/** Of these, none stands beside a Latin letter within a word. */
const OTHER_ALPHABET =
  /[\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Thai}]/u;

/** How likely things are in a text that is read rightly, as logarithms. */
const LIKELIHOOD = {
  punctuation: Math.log(1 / 40),
  /** Two letters that never meet, such as a capital behind a small one. */
  oddPair: Math.log(1 / 200),
  rareLetter: Math.log(1 / 3000),
  oddSign: Math.log(1 / 20_000),
};

const CANDIDATES = Object.entries(ENCODING_LETTERS).map(([encoding, languages]) => ({
  encoding,
  likelihood: likelihoodOf(encoding),
  languages: languages.map(rankLetters),
}));

/**
 * The encoding of a text file, as `TextDecoder` names it, or null for what is no text. The beginning of a file is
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
  const start = bytes.findIndex((byte) => byte > 0x7f);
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
  const words = bytes.toString('latin1').split(/[^@-\xFF]+/);
  const telling = words.filter((word) => /[\x80-\xFF]/.test(word)).join(' ');
  return Buffer.from(telling.slice(0, SAMPLE_BYTES), 'latin1');
}

function guessEncoding(sample: Buffer): string {
  let best = { encoding: 'windows-1252', score: -Infinity };
  for (const { encoding, languages, likelihood } of CANDIDATES) {
    const text = new TextDecoder(encoding).decode(sample, { stream: true });
    const score = rateText(text, languages) + likelihood;
    if (score > best.score) best = { encoding, score };
  }
  return best.encoding;
}

function rateText(text: string, languages: Map<string, number>[]): number {
  const letters: string[] = [];
  let score = 0;
  let previous = '';
  for (const sign of text) {
    if (isOddPair(previous, sign)) score += LIKELIHOOD.oddPair;
    previous = sign;
    if (sign < '\x80') continue;
    if (PUNCTUATION.has(sign)) score += LIKELIHOOD.punctuation;
    else if (/[\p{L}\p{M}]/u.test(sign)) letters.push(sign.toLowerCase());
    else score += LIKELIHOOD.oddSign;
  }
  const fits = languages.map((language) =>
    letters.reduce((sum, letter) => sum + (language.get(letter) ?? LIKELIHOOD.rareLetter), 0),
  );
  return score + Math.max(...fits);
}

function isOddPair(first: string, second: string): boolean {
  const isLatin = /[a-z]/i;
  return (
    (OTHER_ALPHABET.test(first) && isLatin.test(second)) ||
    (isLatin.test(first) && OTHER_ALPHABET.test(second)) ||
    (second > '\x7F' && /\p{Ll}/u.test(first) && /\p{Lu}/u.test(second))
  );
}

/** Before its letters are known: most files come from Windows, and the most from Western Europe. */
function likelihoodOf(encoding: string): number {
  if (encoding === 'windows-1252') return Math.log(3);
  return /^(?:iso|koi8|ibm|mac|euc-jp)/.test(encoding) ? Math.log(1 / 50) : 0;
}

/** In all languages, a letter's share falls about with its rank. */
function rankLetters(letters: string): Map<string, number> {
  const shares = Array.from(letters, (_, rank) => 1 / (rank + 2));
  const total = shares.reduce((sum, share) => sum + share);
  return new Map(Array.from(letters, (letter, rank) => [letter, Math.log(shares[rank]! / total)]));
}
