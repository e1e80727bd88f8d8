/**
 * A word with its accents. Emojis count as letters, and so do the rare ones that take two characters. Raised digits do not:
 * whoever looks for "1627" also means the one with a footnote.
 */
export const WORD = /[\p{L}\p{M}\p{Nd}\p{Nl}₀-₉\p{Cs}\u{10000}-\u{10ffff}\u00ad\u200c]+/gu;

/** Most texts have no accents, and a search may read thousands. */
const PLAIN = /^[\x00-\x7f]*$/;
/** The accents of European letters. Other scripts have marks that are letters of their own. */
const ACCENTS = /[\u0300-\u036f]/g;

/** Letters of another width in East Asia, and those that PDF files have for letters that touch each other. */
const SHAPES = /[\ufb00-\ufdff\ufe70-\ufefc\uff00-\uffef]+/g;
/** These show that letters may be stored in pieces, as Macs do in names of files: of Arabic, Korean and Japanese. */
const PIECES = /[\u0653-\u0655\u1100-\u11ff\u3099\u309a\ufb00-\ufdff\ufe70-\ufefc\uff00-\uffef]/;

/**
 * What says nothing within a word: where a line may end, which letters join and how far they are drawn apart, and the vowels of
 * Arabic and Hebrew, which few texts have.
 */
export const UNSAID_SIGNS = String.fromCharCode(
  ...[0xad, 0x200c, 0x640, 0x670],
  ...listRange(0x64b, 0x652),
  ...listRange(0x591, 0x5bd),
  ...[0x5bf, 0x5c1, 0x5c2, 0x5c4, 0x5c5, 0x5c7],
);

/** What one keyboard writes in another way than the next, though nobody sees a difference or minds it. */
const OTHER_FORMS = new Map<string, string>([
  ...spell('ß ss æ ae œ oe þ th ø o ł l đ d ð d ħ h ŧ t ı i'),
  // On Arabic keyboards, two letters of Persian have forms of their own.
  ...spell('ي ی ى ی ك ک'),
  // Few type the signs on an alef.
  ...spell('أ ا إ ا آ ا ٱ ا'),
  // The micro sign has a key on many keyboards, and looks like the Greek letter.
  ...spell('µ μ'),
  // The last ones as in "CO₂".
  ...['٠١٢٣٤٥٦٧٨٩', '۰۱۲۳۴۵۶۷۸۹', '₀₁₂₃₄₅₆₇₈₉'].flatMap((digits) =>
    Array.from(digits, (digit, value): [string, string] => [digit, String(value)]),
  ),
  ...writeAs("'", '‘’‚‛'),
  ...writeAs('"', '“”„‟'),
  ...writeAs('-', '‐‑‒–—―−'),
  ...writeAs(' ', '\u00a0\u202f\u3000'),
  ...writeAs('', UNSAID_SIGNS),
]);
const OTHER_FORM = new RegExp(`[${[...OTHER_FORMS.keys()].join('')}]`, 'g');

/**
 * Texts that look alike to whoever searches become the same: they differ only in case, accents, the width of letters, the forms
 * of quotes, dashes and digits, and letters that other keyboards lack. Some letters become two, so places in the text are not
 * kept.
 */
export function foldText(text: string): string {
  if (PLAIN.test(text)) return text.toLowerCase();
  return foldAccents(joinShapes(text)).replace(OTHER_FORM, (form) => OTHER_FORMS.get(form)!);
}

/** The text with one character for each letter, for whoever reads it character by character. Most texts are so already. */
export function joinLetters(text: string): string {
  return PIECES.test(text) ? joinShapes(text).normalize('NFC') : text;
}

function joinShapes(text: string): string {
  return text.replace(SHAPES, (letters) => letters.normalize('NFKC'));
}

/** Less than `foldText`, for keys that are stored: they must stay as they are. */
export function foldAccents(text: string): string {
  const plain = text.toLowerCase().normalize('NFD').replace(ACCENTS, '').normalize('NFC');
  // The last letter of a Greek word has a form of its own.
  return plain.replaceAll('ς', 'σ');
}

/** What somebody types to find something: it holds all of these, in any order, and each may go on. */
export function readSearchedWords(text: string): string[] {
  return foldText(text).split(/\s+/).filter(Boolean);
}

/** For a list that is narrowed down by typing: tells whether the texts of an entry hold together all that was typed. */
export function createTextFilter(typed: string): (...texts: (string | undefined)[]) => boolean {
  const words = readSearchedWords(typed);
  return (...texts) => {
    const told = foldText(texts.join('\n'));
    return words.every((word) => told.includes(word));
  };
}

function writeAs(folded: string, forms: string): [string, string][] {
  return Array.from(forms, (form) => [form, folded]);
}

function listRange(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, place) => first + place);
}

function spell(pairs: string): [string, string][] {
  return Array.from(pairs.matchAll(/(\S+) (\S+)/g), ([, form, folded]) => [form!, folded!]);
}
