import { decodeHTML } from 'entities';
import { keepLetterForms, keepRaisedDigits } from '#shared/texts/letter-forms.js';
import { replaceElements } from '#shared/texts/match-elements.js';

const TAG = /<[a-z/!?][^<>]*>/gi;
/** What may begin or end in the middle of a word. */
const INLINE_TAG = /<\/?(?:a|b|code|del|em|font|i|ins|mark|s|small|span|strong|su[bp]|u)(?=[\s>])[^<>]*>/gi;
/** All that is no single blank. */
const SPACE = /\s\s+|[^\S ]/g;
/** Where a word may be broken, which pasted texts bring along. */
const HIDDEN = /[\u00ad\u200b\u2060]/g;

/** The words of a page as its reader sees them, on one line. */
export function toPlainLine(html: string): string {
  const text = keepRaisedDigits(html).replace(INLINE_TAG, '').replace(TAG, ' ');
  const decoded = text.includes('&') ? decodeHTML(text) : text;
  return decoded.replace(HIDDEN, '').replace(SPACE, ' ').trim();
}

/** The same for models, which also have to know what is struck out, and what the user only quotes. */
export function toToldLine(html: string): string {
  const told = replaceElements(keepLetterForms(html), 'blockquote|q', ({ content }) => {
    const words = toPlainLine(content);
    return /^["“„«»‘]/.test(words) ? content : ` “${content}” `;
  });
  return toPlainLine(told).replace(/(?<=“) | (?=”)/g, '');
}
