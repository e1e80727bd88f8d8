import { foldText, UNSAID_SIGNS } from './fold-text.js';
import { literalPattern } from './literal-pattern.js';

/** Where the letters stand that have accents or other forms: of Europe, of Arabic, the signs between words, and other shapes. */
const RANGES = [
  [0xb5, 0xb5],
  [0xc0, 0x24f],
  [0x370, 0x45f],
  [0x620, 0x6ff],
  [0x1e00, 0x1fff],
  [0x2010, 0x201f],
  [0x2080, 0x2089],
  [0x2212, 0x2212],
  [0xfb00, 0xfdff],
  [0xfe70, 0xfefc],
  [0xff00, 0xffef],
] as const;
/** What may stand behind each letter and says nothing, with the accents that are stored by themselves. */
const UNSAID = `[\\u0300-\\u036f\\u0653-\\u0655${UNSAID_SIGNS}]*`;

/** A mark by itself must not be found between all letters. */
const NOTHING = '(?!)';

let knownForms: ReadonlyMap<string, string> | undefined;
/** A search looks for the same in many lines, one after the other. */
let last = { wanted: '', pattern: NOTHING };

/**
 * The source of a pattern that finds, in a text as it stands, whatever `foldText` takes for the same as the wanted one: "Zurich"
 * finds "Zürich" in its place, and a line may end between two words. It needs the flag `i`.
 */
export function foldedPattern(wanted: string): string {
  if (wanted !== last.wanted) last = { wanted, pattern: writePattern(wanted) };
  return last.pattern;
}

/** Tells whether a text holds, as a whole, what somebody has typed. Nothing typed stands everywhere. */
export function createPhraseFilter(typed: string): (text: string) => boolean {
  const pattern = new RegExp(typed && foldedPattern(typed), 'i');
  return (text) => pattern.test(text);
}

function writePattern(wanted: string): string {
  knownForms ??= listForms();
  const folded = foldText(wanted);
  let pattern = '';
  for (let place = 0; place < folded.length; ) {
    const blanks = /^\s+/.exec(folded.slice(place, place + 20))?.[0];
    const pair = folded.slice(place, place + 2);
    const letter = String.fromCodePoint(folded.codePointAt(place)!);
    const single = writeForms(letter, knownForms);
    // A word may be cut within a letter that stands for two.
    const isLast = place + letter.length === folded.length;
    const whole = knownForms.get(isLast ? `${letter}…` : pair);
    if (blanks) pattern += '\\s+';
    else if (!whole) pattern += single;
    else if (isLast) pattern += `(?:[${whole}]|${single})`;
    else pattern += `(?:[${whole}]${UNSAID}|${single}${writeForms(pair[1]!, knownForms)})`;
    place += blanks?.length ?? (whole && !isLast ? pair.length : letter.length);
  }
  return pattern || NOTHING;
}

function writeForms(letter: string, forms: ReadonlyMap<string, string>): string {
  const form = writeForm(letter, forms);
  // Of Korean and Japanese. Accents are gone by now.
  const pieces = Array.from(letter.normalize('NFD'), (piece) => writeForm(piece, forms));
  const whole = pieces.length > 1 ? `(?:${form}|${pieces.join('')})` : form;
  return /\p{L}/u.test(letter) ? whole + UNSAID : whole;
}

function writeForm(letter: string, forms: ReadonlyMap<string, string>): string {
  const others = forms.get(letter);
  const literal = literalPattern(letter);
  return others ? `[${literal === '-' ? '\\-' : literal}${others}]` : literal;
}

/** For each letter or pair the others that count as the same, and as "s…" those that only begin with it. */
function listForms(): ReadonlyMap<string, string> {
  const forms = new Map<string, string>();
  const note = (folded: string, form: string) => forms.set(folded, (forms.get(folded) ?? '') + form);
  for (const [first, last] of RANGES) {
    for (let unit = first; unit <= last; unit++) {
      const form = String.fromCharCode(unit);
      const folded = foldText(form);
      if (folded === form || folded === '') continue;
      note(folded, form);
      if (folded.length === 2) note(`${folded[0]}…`, form);
    }
  }
  return forms;
}
