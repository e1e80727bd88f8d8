import { foldDigits } from './read-digits.js';

export type NumberRange = {
  min: number;
  max?: number;
  /** How far an arrow key goes. Where it is a fraction, fractions are taken; otherwise whole numbers alone. */
  step?: number;
  /** For lengths and sizes, of which 0 is none. */
  isZeroNone?: boolean;
};

/** The digits in front of the first separator, the groups of three behind it, and decimals behind the other separator. */
const PARTED = /^([-+]?[1-9]\d{0,2})((?:([.,])\d{3})(?:\3\d{3})*)(?:(?!\3)[.,](\d*))?$/;
const PLAIN = /^[-+]?(\d+[.,]?\d*|[.,]\d+)$/;

/**
 * What somebody has typed as a number, in any script; null for what is none. Half of the world writes 1,200.5 and the other
 * half 1.200,5. So only where whole numbers are asked for does "1.200" surely mean a thousand and more.
 */
export function readTypedNumber(text: string, isWhole = false): number | null {
  const typed = foldDigits(text)
    .replace(/[٫،，、]/g, ',')
    .replace(/[．。]/g, '.')
    .replace(/[−－]/g, '-')
    .replace(/(?<=\d)[\s'’٬](?=\d{3}(?!\d))/g, '')
    .trim();
  const [, first, groups = '', , decimals] = PARTED.exec(typed) ?? [];
  if (first && (isWhole || groups.length > 4 || decimals !== undefined)) {
    return Number(`${first}${groups.replace(/[.,]/g, '')}.${decimals ?? ''}`);
  }
  return PLAIN.test(typed) ? Number(typed.replace(',', '.')) : null;
}

/** The nearest number that a field takes, with a word on why it is another than was typed. */
export function readInRange(text: string, range: NumberRange): { number: number | null; problem?: string } {
  const { min, max = Number.MAX_SAFE_INTEGER, step = 1, isZeroNone } = range;
  const isWhole = Number.isInteger(step);
  const typed = readTypedNumber(text, isWhole);
  if (typed === null) return { number: null, problem: text.trim() ? 'That is no number.' : undefined };
  if (isZeroNone && typed <= 0) return { number: null };
  if (typed < min) return { number: min, problem: `At least ${min.toLocaleString()}.` };
  if (typed > max) return { number: max, problem: `At most ${max.toLocaleString()}.` };
  const number = isWhole ? Math.trunc(typed) : typed;
  return { number, problem: number === typed ? undefined : 'Whole numbers only.' };
}
