import { fitText } from '#shared/texts/cut-text.js';

/** A field that is meant to be a text, trimmed. Models also write numbers there. */
export function fieldText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

/** A title that has to fit a list. */
export function shortenTitle(title: string, maxLength: number): string {
  return fitText(title, maxLength, '...');
}
