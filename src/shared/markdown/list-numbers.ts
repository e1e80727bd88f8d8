import { listMonthNames } from '../texts/month-names.js';

/** How far a numbered list has come, with the numbers as they are written. */
export type ListCount = { first: number; last: number; count: number };

/**
 * Whether a list can begin with the number that a text begins with. Four digits are a year: "1618. Defenestration of Prague" is
 * what happened then, and "12. Januar 2027" stands above a letter.
 */
export function canStartList(text: string): boolean {
  return Number.parseInt(text, 10) < 1000 && !isDay(text);
}

/** Where a day's number has a full stop: "12. Januar". Those who are used to it write "12. January", too. */
const LANGUAGES = 'de de-AT da nb fi cs sk sl hr sr-Latn et lv is en'.split(' ');
const NEXT_LINE = /\n(?=[ \t]*\S)(.*)/;

let dayPattern: RegExp | undefined;

function isDay(text: string): boolean {
  dayPattern ??= createDayPattern();
  const [day, number, month = ''] = dayPattern.exec(text) ?? [];
  if (!day) return false;
  const [, next = ''] = NEXT_LINE.exec(text) ?? [];
  // It belongs to the item above it.
  if (/^(?: {2}|\t)/.test(next)) return false;
  // "1. April figures", "2. Forecast" is a list, and so are the months of a year.
  const [lead = '', , nextNumber] = ITEM.exec(next) ?? [];
  return Number(nextNumber) !== Number(number) + 1 || next.slice(lead.length).trimStart().startsWith(month);
}

function createDayPattern(): RegExp {
  const readMonths = (language: string, month: 'long' | 'short') =>
    listMonthNames(language, { day: 'numeric', month });
  // Without a full stop, a short one may be somebody's name: "3. Jan Novak".
  const shortened = readMonths('de', 'short').filter((name) => name.endsWith('.'));
  const months = [...LANGUAGES.flatMap((language) => readMonths(language, 'long')), ...shortened];
  const month = `${[...new Set(months)].join('|').replaceAll('.', '\\.')}|\\d{1,2}\\.\\s*\\d{4}`;
  // "1. May I …" is a question.
  const question = '(?:may|march)\\s+\\p{L}';
  return new RegExp(`^\\s*([1-9]|[12]\\d|3[01])\\.\\s+(?!${question})(${month})(?![\\p{L}\\d])`, 'iu');
}

/**
 * Whether a list that counts its items by itself would show this number next. Some write "1." before every item, and leave the
 * counting to whoever reads them. All others begin a list of their own, or readers would see numbers that nobody has written.
 */
export function isNextNumber({ first, last, count }: ListCount, number: number): boolean {
  const isCounted = last === first + count - 1 && number === last + 1;
  return isCounted || (first <= 1 && last === first && number === first);
}

/** So that no program takes a year for the number of an item, writers of Markdown put "1618\\. Defenestration". */
export function showLeadingNumber(line: string): string {
  return line.replace(/^(\s*\d{1,9})\\(?=[.)])/, '$1');
}

const ITEM = /^(\s*(\d{1,9})[.)])(?:\s|$)/;
/** As wide as Markdown takes it. */
const TAB = '    ';
/** What ends a list also without an empty line before it. */
const OTHER_BLOCK = /^ {0,3}(?:[-*+][ \t]|#|>|```|~~~)/;

/**
 * Where the numbered list at the beginning of a text has to end, since what follows is not its next number. Null where nothing
 * is wrong with them. Lines that stand further right belong to an item.
 */
export function findFalseNumber(text: string): number | null {
  let list: ListCount | undefined;
  let itemWidth = 0;
  let isAfterBlank = false;
  for (const { 0: line, index } of text.matchAll(/^.*$/gm)) {
    const indent = line.replaceAll('\t', TAB).search(/\S/);
    const [, lead = '', digits] = ITEM.exec(line) ?? [];
    if (indent >= 0 && (!list || indent < itemWidth)) {
      if (digits) {
        const number = Number(digits);
        if (list && !isNextNumber(list, number)) return index;
        list = { first: list?.first ?? number, last: number, count: (list?.count ?? 0) + 1 };
        itemWidth = lead.length + 1;
      } else if (isAfterBlank || OTHER_BLOCK.test(line)) return null;
    }
    isAfterBlank = indent < 0;
  }
  return null;
}
