import { cutText, cutToWord } from '#shared/texts/cut-text.js';

/** How many letters at most stand before the first word that was looked for. */
const LEAD_LENGTH = 50;

/** A piece of a long text, with whole words only and the first word that was looked for among them. */
export function cutAround(text: string, wanted: RegExp | null, length: number): string {
  const at = wanted ? Math.max(0, text.search(wanted)) : 0;
  if (at < length - LEAD_LENGTH) return cutAtWord(text, length);
  return `…${cutAtWord(cutToWord(text, Math.max(0, at - LEAD_LENGTH), LEAD_LENGTH), length)}`;
}

/** The beginning of a text, cut at the end of a word, unless most of it would go: not every script has blanks between words. */
export function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text;
  const start = cutText(text, length);
  const words = start.replace(/\s+\S*$/, '');
  return `${words.length > length / 2 ? words : start}…`;
}
