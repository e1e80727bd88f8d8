import { cutText } from '#shared/texts/cut-text.js';

/** How many letters at most stand before the first word that was looked for. */
const LEAD_LENGTH = 50;

/** A piece of a long text, with whole words only and the first word that was looked for among them. */
export function cutAround(text: string, wanted: RegExp | null, length: number): string {
  const at = wanted ? Math.max(0, text.search(wanted)) : 0;
  if (at < length - LEAD_LENGTH) return cutAtWord(text, length);
  const start = text.indexOf(' ', at - LEAD_LENGTH) + 1;
  return `…${cutAtWord(text.slice(Math.min(start, at)), length)}`;
}

/** The beginning of a text, cut at the end of a word. */
export function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text;
  return `${cutText(text, length).replace(/\s+\S*$/, '')}…`;
}
