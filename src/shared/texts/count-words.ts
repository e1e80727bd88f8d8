/** Chinese, Japanese, Thai and the like put no blanks between words. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hira}\p{Script=Kana}\p{Script=Thai}\p{Script=Laoo}\p{Script=Khmr}]+/gu;
/** An average, since parting a long text into its real words would take seconds. */
const LETTERS_IN_WORD = 1.6;

/** How many words a text has, in any script. */
export function countWords(text: string): number {
  let letters = 0;
  const spaced = text.replace(UNSPACED, (run) => {
    letters += run.length;
    return ' ';
  });
  // Where runs of such letters were taken out, their commas are left, which are no words.
  const words = letters > 0 ? /[^\s\p{P}]\S*/gu : /\S+/g;
  return Math.round(letters / LETTERS_IN_WORD) + (spaced.match(words)?.length ?? 0);
}
