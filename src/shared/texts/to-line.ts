/** Not the single blanks, of which a text has many: to replace each by itself takes three times as long. */
const UNEVEN_SPACE = /\s{2,}|[^\S ]/g;

/** A text that is to fill one line: a break in it could pass for a line of its own, such as another author. */
export function toLine(text: string): string {
  return text.replaceAll(UNEVEN_SPACE, ' ').trim();
}
