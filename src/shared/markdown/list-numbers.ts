/** How far a numbered list has come, with the numbers as they are written. */
export type ListCount = { first: number; last: number; count: number };

/** Four digits are a year: "1618. Defenestration of Prague" is what happened then, and no item of a list. */
export function canStartList(number: number): boolean {
  return number < 1000;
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
export function showLeadingNumbers(text: string): string {
  return text.replace(/^([^\S\n]*\d{1,9})\\(?=[.)])/gm, '$1');
}

const ITEM = /^(\s*(\d{1,9})[.)])(?:\s|$)/;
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
    const indent = line.search(/\S/);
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
