import { toLine } from './to-line.js';

/** What somebody has noted beside a text, as it stands within the text. */
export function writeComment(author: string | undefined, text: string): string {
  const words = toLine(text);
  return words && ` [Comment${author ? ` by ${author}` : ''}: ${words}]`;
}
