import { cutText } from '#shared/texts/cut-text.js';
/** A text from a profile's file, fit to stand on one line of a page. */
export function safeDisplayString(value: unknown, fallback: string, maxLength = 200): string {
  if (typeof value !== 'string') return fallback;
  const cleaned = value.replace(/[\u0000-\u001f\u007f]/g, '').trim();
  return cleaned === '' ? fallback : cutText(cleaned, maxLength);
}
