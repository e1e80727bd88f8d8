const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789';
const URL_SAFE = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_';

/** Random characters that may stand in an address or a file name. */
export function randomId(length: number): string {
  return randomLetters(length, URL_SAFE);
}

/** Small letters and digits, unless told otherwise. */
export function randomLetters(length: number, letters = LETTERS): string {
  // Of single bytes, the first letters would be likelier than the others.
  const numbers = crypto.getRandomValues(new Uint32Array(length));
  return Array.from(numbers, (number) => letters[number % letters.length]).join('');
}

export function newThreadId(): string {
  return `thread-${randomId(8)}`;
}
