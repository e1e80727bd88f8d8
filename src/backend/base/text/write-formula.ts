import { shiftDigits } from '#shared/texts/letter-forms.js';
import { withoutEnd } from '#shared/texts/without-end.js';

/** An element of a formula, as Word keeps it (OMML) or as web pages and OpenDocument do (MathML), without prefixes. */
export type FormulaElement = {
  name: string;
  attributes: ReadonlyMap<string, string>;
  children: readonly (FormulaElement | string)[];
};

/** What an element reads as, by what its own parts read as. */
type Write = (parts: string[], element: FormulaElement) => string;

/** Settings, deleted text, the same formula in another language, and what only keeps a place free. */
const UNSEEN = /^(?:\w+Pr|del|moveFrom|annotation(?:-xml)?|m?phant(?:om)?)$/;
/** Such as the one between a function and what it is of, and the blanks before a text. */
const UNSEEN_SIGNS = /[\u2061-\u2064]|^[ \t\r\n]+/g;
/** Where each letter has a mark of its own, a mark above all of them makes the text as much longer. */
const LONGEST_MARKED = 100;
/** Behind it stands what belongs in front. */
const IN_FRONT = '\0';

/** Elements that are missing here only hold others. */
const WRITERS = new Map<string, Write>([
  // Of Word.
  ['f', (parts, f) => (readSetting(f, 'type') === 'noBar' ? writeRows(parts) : writeFraction(parts))],
  ['rad', ([degree, base]) => writeRoot(base, degree)],
  [
    'd',
    (parts, d) => {
      const text = parts.join(readSign(d, 'sepChr') ?? '|');
      return (readSign(d, 'begChr') ?? '(') + text + (readSign(d, 'endChr') ?? ')');
    },
  ],
  [
    'nary',
    ([from, to, body], nary) => `${writeLimits(readSign(nary, 'chr') ?? '∫', from, to)} ${body ?? ''}`,
  ],
  ['sSup', ([base, raised]) => writeScripts(base, '', raised)],
  ['sSub', ([base, lowered]) => writeScripts(base, lowered)],
  ['sSubSup', ([base, lowered, raised]) => writeScripts(base, lowered, raised)],
  ['sPre', ([lowered, raised, base = '']) => writeScripts('', lowered, raised) + base],
  ['limLow', ([base, below]) => writeLimits(base, below)],
  ['limUpp', ([base, above]) => writeLimits(base, '', above)],
  ['func', (parts) => parts.join(' ')],
  ['bar', ([base], bar) => writeMarked(base, readSetting(bar, 'pos') === 'top' ? '\u0304' : '\u0332')],
  ['acc', ([base], acc) => writeLimits(base, '', readSign(acc, 'chr') ?? '\u0302')],
  ['m', writeRows],
  ['mr', writeCells],
  ['eqArr', writeRows],
  // Of MathML.
  [
    'mfrac',
    (parts, { attributes }) =>
      /^0(?![.\d]*[1-9])/.test(attributes.get('linethickness') ?? '')
        ? writeRows(parts)
        : writeFraction(parts),
  ],
  ['msqrt', (parts) => writeRoot(joinParts(parts))],
  ['mroot', ([base, degree]) => writeRoot(base, degree)],
  [
    'mfenced',
    (parts, { attributes }) => {
      const text = parts.join(attributes.get('separators')?.trim()[0] ?? ', ');
      return (attributes.get('open') ?? '(') + text + (attributes.get('close') ?? ')');
    },
  ],
  ['msup', ([base, raised]) => writeScripts(base, '', raised)],
  ['msub', ([base, lowered]) => writeScripts(base, lowered)],
  ['msubsup', ([base, lowered, raised]) => writeScripts(base, lowered, raised)],
  ['mprescripts', () => IN_FRONT],
  [
    'mmultiscripts',
    (parts) => {
      const end = parts.includes(IN_FRONT) ? parts.indexOf(IN_FRONT) : parts.length;
      const [base, lowered, raised] = parts.slice(0, end);
      return writeScripts('', ...parts.slice(end + 1, end + 3)) + writeScripts(base, lowered, raised);
    },
  ],
  ['munder', ([base, below]) => writeLimits(base, below)],
  ['mover', ([base, above]) => writeLimits(base, '', above)],
  ['munderover', ([base, below, above]) => writeLimits(base, below, above)],
  ['mtable', writeRows],
  ['mtr', writeCells],
  ['mspace', () => ' '],
]);

/** The formula on one line, which nobody takes for another one: ¾ is not 34, and 10⁶ is not 106. */
export function writeFormula(formula: FormulaElement): string {
  return writeElement(formula)
    .replace(/[\s\0]+/g, ' ')
    .trim();
}

function writeElement(element: FormulaElement): string {
  const { name, children } = element;
  // The text of Word, which keeps its blanks.
  if (name === 't' || name === '')
    return children.map((child) => (typeof child === 'string' ? child : writeElement(child))).join('');
  const parts: string[] = [];
  let isAfterRun = false;
  for (const child of children) {
    if (typeof child === 'string') {
      const text = withoutEnd(child.replace(UNSEEN_SIGNS, ''), /[ \t\r\n]/);
      if (text) parts.push(text);
    } else if (!UNSEEN.test(child.name)) {
      // Word parts a text where it likes.
      const isRun = /^[rt]?$/.test(child.name);
      const text = writeElement(child);
      if (isRun && isAfterRun) parts.push(parts.pop() + text);
      else parts.push(text);
      isAfterRun = isRun;
    }
  }
  return (WRITERS.get(name) ?? joinParts)(parts, element);
}

/** What stands side by side, with a blank where it would read as something else. */
function joinParts(parts: string[]): string {
  return parts
    .filter(Boolean)
    .map((part, place, all) => (place > 0 && isApart(all[place - 1]!, part) ? ` ${part}` : part))
    .join('');
}

/** As in "2 3/4", "x^n y" and "10⁻⁶ mol", but not in "2xy". */
function isApart(before: string, after: string): boolean {
  if (!/[\p{L}\p{M}\p{N})]$/u.test(before) || !/^[\p{L}\p{Nd}(√]/u.test(after)) return false;
  const isLong = /[/^_]/.test(before) || after.includes('/');
  return (
    isLong || /(?:\p{N} \p{Nd}|\p{L}{2} [\p{L}\p{Nd}]|[\p{L}\p{N}] \p{L}{2})/u.test(`${before} ${after}`)
  );
}

function writeRows(rows: string[]): string {
  return rows.join('; ');
}

/** Some tables only put the signs of several lines below each other. */
function writeCells(cells: string[]): string {
  return cells.join(', ').replace(/, (?=[=≈≤≥<>]|$)/g, ' ');
}

function writeFraction([above = '', below = '']: string[]): string {
  return `${inBrackets(above)}/${inBrackets(below)}`;
}

function writeRoot(base = '', degree = ''): string {
  const sign = { '': '√', '2': '√', '3': '∛', '4': '∜' }[degree];
  return sign ? `${sign}(${base})` : `(${base})^(1/${inBrackets(degree)})`;
}

function writeScripts(base = '', lowered = '', raised = ''): string {
  const below = isCount(lowered) ? shiftDigits(lowered, 'lowered') : lowered && `_${inBrackets(lowered)}`;
  const above = isCount(raised)
    ? shiftDigits(raised, 'raised')
    : raised.replace(/^(?![′″‴'*†°∘]*$).*/, (text) => `^${inBrackets(text)}`).replace('∘', '°');
  return (/[/√∛∜]/.test(base) ? inBrackets(base) : base) + below + above;
}

const isCount = (text: string) => /^[\d+−-]+$/.test(text);

/** The signs above and below a letter that belong to it, by the ones with which formulas write them. */
const MARKS = new Map([
  ['¯', '\u0304'],
  ['‾', '\u0304'],
  ['ˉ', '\u0304'],
  ['_', '\u0332'],
  ['^', '\u0302'],
  ['ˆ', '\u0302'],
  ['~', '\u0303'],
  ['˜', '\u0303'],
  ['→', '\u20d7'],
  ['˙', '\u0307'],
  ['¨', '\u0308'],
  // Braces only hold a remark.
  ['⏞', ''],
  ['⏟', ''],
]);

function writeLimits(base = '', below = '', above = ''): string {
  const sign = below && above ? '' : below || above;
  const mark = /^\p{M}$/u.test(sign) ? sign : MARKS.get(sign);
  if (mark !== undefined) return writeMarked(base, mark);
  return base + (below && `_${inBrackets(below)}`) + (above && `^${inBrackets(above)}`);
}

function writeMarked(base = '', mark: string): string {
  return base.length > LONGEST_MARKED ? `(${base})${mark}` : base.replace(/[\p{L}\p{N}]/gu, `$&${mark}`);
}

/** Numbers, names and what is in brackets already need none. */
function inBrackets(text: string): string {
  return /^(?:.|\p{N}[\p{N}.,]*|\p{L}[\p{L}\p{M}\p{N}_]*|\([^()]*\))$/u.test(text) ? text : `(${text})`;
}

/** A file may name a whole text for it, which would stand between all parts, or be doubled by each element around it. */
function readSign(element: FormulaElement, name: string): string | undefined {
  return readSetting(element, name)?.match(/^.?/su)?.[0];
}

/** A setting of an element of Word; undefined without one. */
function readSetting({ children }: FormulaElement, name: string): string | undefined {
  for (const settings of children) {
    if (typeof settings === 'string' || !settings.name.endsWith('Pr')) continue;
    for (const setting of settings.children)
      if (typeof setting !== 'string' && setting.name === name)
        return setting.attributes.get('val') ?? setting.children.join('');
  }
  return undefined;
}
