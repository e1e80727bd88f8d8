/**
 * Some scripts put no blanks between words. These are how many letters a word has there on average, since parting a long text
 * into its real words would take seconds.
 */
const UNSPACED = [
  { run: /[\p{Script=Han}\p{Script=Hira}\p{Script=Kana}]+/gu, lettersInWord: 1.6 },
  { run: /[\p{Script=Thai}\p{Script=Laoo}\p{Script=Khmr}\p{Script=Mymr}]+/gu, lettersInWord: 4 },
];

/** How many words a text has, in any script. */
export function countWords(text: string): number {
  let unspaced = 0;
  let spaced = text;
  for (const { run, lettersInWord } of UNSPACED) {
    spaced = spaced.replace(run, ({ length }) => {
      unspaced += length / lettersInWord;
      return ' ';
    });
  }
  // Where runs of such letters were taken out, their commas are left, which are no words.
  const words = unspaced > 0 ? /[^\s\p{P}]\S*/gu : /\S+/g;
  return Math.round(unspaced) + (spaced.match(words)?.length ?? 0);
}
