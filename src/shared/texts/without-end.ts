/**
 * The text without the characters at its end that the pattern names, such as `/[.,;]/`. A pattern like `/[.,;]+$/` would begin
 * anew at each of 100,000 dots in the middle of a text, and hold up everybody for a quarter of a minute.
 */
export function withoutEnd(text: string, character: RegExp): string {
  let end = text.length;
  while (end > 0 && character.test(text[end - 1]!)) end -= 1;
  return text.slice(0, end);
}
