const DENSE_SIGN = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu;
/** "天气" has two signs, "weather" seven letters. */
const LETTERS_OF_SIGN = 3;

/** Whether a text says as much as this many letters can: Chinese, Japanese and Korean need fewer signs for the same. */
export function isAsLongAs(letters: number, text: string): boolean {
  if (text.length >= letters) return true;
  const signs = text.match(DENSE_SIGN)?.length ?? 0;
  return text.length + (LETTERS_OF_SIGN - 1) * signs >= letters;
}
