import { normalizeText } from '../memory/keystone-text.js';

/** A text as a quotation is looked for in it, and the quotation: models put signs around its words, and dots where some are left out. */
export function quotedWords(text: string): string {
  return normalizeText(text)
    .toLowerCase()
    .replaceAll(/["'….]/g, '')
    .trim();
}
