import { cutText } from '#shared/texts/cut-text.js';

/** So much stands before the first word that was looked for. */
const LEAD_LENGTH = 50;

/** Whole words only, with the first that was looked for among them. */
export function cutAround(text: string, wanted: RegExp | null, length: number): string {
  const at = wanted ? Math.max(0, text.search(wanted)) : 0;
  if (at < length - LEAD_LENGTH) return cutAtWord(text, length);
  const start = text.indexOf(' ', at - LEAD_LENGTH) + 1;
  return `…${cutAtWord(text.slice(Math.min(start, at)), length)}`;
}

/** Up to a whole word. */
export function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text;
  return `${cutText(text, length).replace(/\s+\S*$/, '')}…`;
}
