import { fitText } from '#shared/texts/cut-text.js';

/** A field that is meant to be a text, trimmed. Models also write numbers there. */
export function fieldText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

/** Whatever stands for a text, also a yes or several texts. Only an object has no words: it would read "[object Object]". */
export function wordsOf(value: unknown): string {
  if (Array.isArray(value)) return value.map(wordsOf).filter(Boolean).join(', ');
  return typeof value === 'object' ? '' : String(value ?? '');
}

/** A title that has to fit a list. */
export function shortenTitle(title: string, maxLength: number): string {
  return fitText(title, maxLength, '...');
}
