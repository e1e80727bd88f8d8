const DIGIT = /\p{Nd}/u;
const OTHER_DIGITS = /(?![0-9])\p{Nd}/gu;

/** Writes the digits of all scripts as 0 to 9: those of "２０１２" and "٢٠١٢" become 2012. */
export function foldDigits(text: string): string {
  return text.replace(OTHER_DIGITS, readDigit);
}

/** The digits of a text alone, as 0 to 9. */
export function readDigits(text: string): string {
  return foldDigits(text).replace(/\D/g, '');
}

/** Each script has its ten digits one after another, beginning with zero. */
function readDigit(digit: string): string {
  const place = digit.codePointAt(0)!;
  let before = 0;
  while (DIGIT.test(String.fromCodePoint(place - before - 1))) before++;
  return String(before % 10);
}
