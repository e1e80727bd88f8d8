/*
 * Turns the HTML of an answer into plain text. Tags are replaced or dropped first and character
 * references decoded last, so that an escaped less-than sign ends up as text and is not taken for
 * the start of a tag.
 */
import { keepLetterForms } from '#shared/texts/letter-forms.js';
import { ownValue } from '#shared/values/unknown-values.js';

const CHARACTERS: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
  emsp: '  ',
};

/** Readable text of an answer. */
export function cleanHtmlToText(html: string): string {
  const text = keepLetterForms(html)
    .replace(/<\/t[dh]>\s*(?=<t[dh]\b)/gi, ' | ')
    .replace(/<\/?(?:p|li|hr|div|blockquote|h[1-6])[^<>]*>|<br\s*\/?>|<\/tr>|<table\b[^<>]*>/gi, '\n')
    .replace(/<[^<>]*>/g, '');
  return decodeHtmlEntities(text)
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

/** Replaces the character references that the pages use, each once: "&amp;lt;" stands for "&lt;". */
export function decodeHtmlEntities(text: string): string {
  return text.replace(/&(?:#(\d+)|([a-z]+));/g, (reference, code, name) =>
    code ? toCharacter(Number(code)) : (ownValue(CHARACTERS, name) ?? reference),
  );
}

function toCharacter(code: number): string {
  // String.fromCodePoint throws above 0x10ffff, and a surrogate is no character alone, so both
  // become U+FFFD.
  const isCharacter = code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff);
  return String.fromCodePoint(isCharacter ? code : 0xfffd);
}
