/** A word with its accents. Emojis count as letters, and so do the rare ones that take two characters. */
export const WORD = /[\p{L}\p{M}\p{N}\p{Cs}\u{10000}-\u{10ffff}\u00ad\u200c]+/gu;

/** Most texts have no accents, and a search may read thousands. */
const PLAIN = /^[\x00-\x7f]*$/;
/** The accents of European letters. Other scripts have marks that are letters of their own. */
const ACCENTS = /[\u0300-\u036f]/g;

/** What one keyboard writes in another way than the next, though nobody sees a difference or minds it. */
const OTHER_FORMS = new Map<string, string>([
  ...spell('ß ss æ ae œ oe þ th ø o ł l đ d ð d ħ h ŧ t ı i'),
  // On Arabic keyboards, two letters of Persian have forms of their own.
  ...spell('ي ی ى ی ك ک'),
  ...['٠١٢٣٤٥٦٧٨٩', '۰۱۲۳۴۵۶۷۸۹'].flatMap((digits) =>
    Array.from(digits, (digit, value): [string, string] => [digit, String(value)]),
  ),
  // Within a word, they only tell where a line may end, and which letters do not join.
  ['\u00ad', ''],
  ['\u200c', ''],
]);
const OTHER_FORM = new RegExp(`[${[...OTHER_FORMS.keys()].join('')}]`, 'g');

/**
 * Texts that look alike to whoever searches become the same: they differ only in case, accents, the forms of quotes, dashes and
 * digits, and letters that other keyboards lack. Some letters become two, so places in the text are not kept.
 */
export function foldText(text: string): string {
  if (PLAIN.test(text)) return text.toLowerCase();
  return foldAccents(text)
    .replace(/[‘’‚‛]/g, "'")
    .replace(/[“”„‟]/g, '"')
    .replace(/[‐-―]/g, '-')
    .replace(OTHER_FORM, (form) => OTHER_FORMS.get(form)!);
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

function spell(pairs: string): [string, string][] {
  return Array.from(pairs.matchAll(/(\S+) (\S+)/g), ([, form, folded]) => [form!, folded!]);
}
