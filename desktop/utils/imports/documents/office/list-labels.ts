import { ownValue } from '#shared/values/unknown-values.js';

/** How the items of one level of a list are marked. */
export type ListLevel = {
  start: number;
  /** What stands before an item, where "%1" is the number of the first level. */
  label: string;
  /** As Word names it. */
  format: string;
};

/** Numbers the items of a list with its levels. */
export function createListCounter() {
  const counts: (number | undefined)[] = [];

  return {
    /** What stands before the next item of this level. */
    next(levels: (ListLevel | undefined)[], depth: number): string {
      const level = levels[depth];
      if (!level) return '';
      counts.length = Math.min(counts.length, depth + 1);
      counts[depth] = (counts[depth] ?? level.start - 1) + 1;
      if (level.format === 'bullet') return /^[\p{L}\p{Co}]?$/u.test(level.label) ? '•' : level.label;
      return level.label
        .replace(/%(\d)/g, (_, place: string) => {
          const { start = 1, format = 'decimal' } = levels[Number(place) - 1] ?? {};
          return writeNumber(counts[Number(place) - 1] ?? start, format);
        })
        .trim();
    },
    restart(depth: number): void {
      counts.length = Math.min(counts.length, depth);
    },
  };
}

const WRITERS: Record<string, (count: number) => string> = {
  none: () => '',
  decimalZero: (count) => String(count).padStart(2, '0'),
  lowerLetter: (count) => writeLetters(count).toLowerCase(),
  upperLetter: writeLetters,
  lowerRoman: (count) => writeRoman(count).toLowerCase(),
  upperRoman: writeRoman,
};

function writeNumber(count: number, format: string): string {
  return (ownValue(WRITERS, format) ?? String)(count);
}

/** After Z come AA and BB. */
function writeLetters(count: number): string {
  const letter = String.fromCharCode(65 + ((count + 25) % 26));
  return count > 0 && count < 1000 ? letter.repeat(Math.ceil(count / 26)) : String(count);
}

const ROMAN: [number, string][] = [
  [1000, 'M'],
  [900, 'CM'],
  [500, 'D'],
  [400, 'CD'],
  [100, 'C'],
  [90, 'XC'],
  [50, 'L'],
  [40, 'XL'],
  [10, 'X'],
  [9, 'IX'],
  [5, 'V'],
  [4, 'IV'],
  [1, 'I'],
];

function writeRoman(count: number): string {
  if (count < 1 || count > 4000) return String(count);
  let rest = count;
  let roman = '';
  for (const [value, letters] of ROMAN) {
    for (; rest >= value; rest -= value) roman += letters;
  }
  return roman;
}
