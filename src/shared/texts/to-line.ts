/** A text that is to fill one line: a break in it could pass for a line of its own, such as another author. */
export function toLine(text: string): string {
  return text.replaceAll(/\s+/g, ' ').trim();
}
