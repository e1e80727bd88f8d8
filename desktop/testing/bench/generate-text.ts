const VOCABULARY_SIZE = 40_000;
const SYLLABLES = 'ba ce di fo gu ha je ki lo mu na pe qui ro su ta ve wi xo zu'.split(' ');

const vocabulary = Array.from({ length: VOCABULARY_SIZE }, (_, number) => writeWord(number));

/** Words as people use them: a few stand in every text, and most are rare. The same number brings the same text. */
export function writeText(number: number, wordCount: number): string {
  let state = (number + 1) * 2_654_435_761;
  return Array.from({ length: wordCount }, () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return vocabulary[Math.floor(VOCABULARY_SIZE ** (state / 2 ** 32))];
  }).join(' ');
}

/** What somebody may ask who remembers a few words of that text. */
export function writeQuestion(number: number, wordCount: number): string {
  const words = writeText(number, wordCount).split(' ');
  return `What did I say of ${[2, 5, 9, 12].map((place) => words[place % wordCount]).join(' and ')}?`;
}

function writeWord(number: number): string {
  const first = SYLLABLES[number % 20]! + SYLLABLES[Math.floor(number / 20) % 20];
  return number < 400 ? first : first + SYLLABLES[Math.floor(number / 400) % 20] + writeEnding(number);
}

function writeEnding(number: number): string {
  return number < 8000 ? '' : SYLLABLES[Math.floor(number / 8000)]!;
}
