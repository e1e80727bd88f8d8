import { replaceElements } from './match-elements.js';
import { readSymbols } from './symbol-fonts.js';

/** What the look of some letters says. Without it, "1627³" would read as a number, and a date that was struck out as valid. */
export type LetterForm = {
  shift?: 'raised' | 'lowered';
  isStruck?: boolean;
  /** Its author shows it to nobody. */
  isHidden?: boolean;
  /** It matters where it has signs in place of letters. */
  font?: string;
};

/** What it means that letters stand so much higher than others. */
export function toShift(height: number): LetterForm['shift'] {
  return height > 0 ? 'raised' : height < 0 ? 'lowered' : undefined;
}

const SHIFTED = {
  raised: new Map(Array.from('⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻', (sign, place) => ['0123456789+-−'[place], sign])),
  lowered: new Map(Array.from('₀₁₂₃₄₅₆₇₈₉₊₋₋', (sign, place) => ['0123456789+-−'[place], sign])),
};
/** Such as "[3]", which is apart from the text by itself. */
const IN_BRACKETS = /^\s*[[(]/;

/** Around struck-out pieces until `joinStruck` has the whole text: programs cut a sentence into many. */
const STRUCK = { start: '\x0E', end: '\x0F' };

/** A piece of text with its form, as plain text can say it. `before` is what stands in front of it. */
export function writeForm(
  source: string,
  { shift, isStruck, isHidden, font }: LetterForm,
  before = '',
): string {
  if (isHidden) return '';
  const text = font ? readSymbols(source, font) : source;
  // People look for "H2O" and "CO2", which nobody takes for a number.
  const isShifted =
    shift && /\d/.test(text) && !IN_BRACKETS.test(text) && (shift === 'raised' || /\d$/.test(before));
  const written = isShifted ? shiftDigits(text, shift) : text;
  return isStruck ? STRUCK.start + written + STRUCK.end : written;
}

export function shiftDigits(text: string, shift: 'raised' | 'lowered'): string {
  return text.replace(/[\d+−-]/g, (sign) => SHIFTED[shift].get(sign)!);
}

/** Marks what is struck out as Markdown does, line by line. */
export function joinStruck(text: string): string {
  if (!text.includes(STRUCK.start)) return text;
  return text
    .replace(/\x0F(\s*)\x0E/g, '$1')
    .replace(/\x0E([^\x0E\x0F]*)\x0F?/g, (_, words: string) => words.replace(/\S.*\S|\S/g, '~~$&~~'))
    .replaceAll(STRUCK.end, '');
}

/** HTML whose raised digits stay apart from the number before them when its tags are taken out. */
export function keepRaisedDigits(html: string): string {
  if (!/<su[bp]/i.test(html)) return html;
  return replaceElements(html, 'sup|sub', ({ name, content, start }) => {
    const text = content.replace(/<[^<>]*>/g, '');
    const shift = name === 'sup' ? 'raised' : 'lowered';
    const written = writeForm(text, { shift }, html[start - 1]);
    return written === text ? content : written;
  });
}

/** The same for all that the look of letters says. */
export function keepLetterForms(html: string): string {
  return replaceElements(keepRaisedDigits(html), 's|strike|del', ({ content }) => {
    const words = content.trim();
    return words && content.replace(words, () => `~~${words}~~`);
  });
}
