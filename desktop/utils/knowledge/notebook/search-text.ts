import { decodeHTML } from 'entities';
import { createMarkdownReader } from '../../../../src/shared/markdown/read-markdown.js';

const TAG = /<[a-z/!?][^<>]*>/gi;
/** What may begin or end in the middle of a word. */
const INLINE_TAG = /<\/?(?:a|b|code|del|em|font|i|ins|mark|s|small|span|strong|su[bp]|u)(?=[\s>])[^<>]*>/gi;
/** All that is no single blank. */
const SPACE = /\s\s+|[^\S ]/g;
/** Longer ones are data, whose reading would keep others waiting. */
const MAX_PARAGRAPH_LENGTH = 20_000;

const readMarkdown = createMarkdownReader({});

/** The words of a page as its reader sees them, with a blank between them. */
export function toSearchText(html: string): string {
  const text = html.replace(INLINE_TAG, '').replace(TAG, ' ');
  return (text.includes('&') ? decodeHTML(text) : text).replace(SPACE, ' ');
}

/** Whether a page holds the phrase, in small letters and on one line, whatever signs stand between its words. */
export function holdsPhrase(content: string, phrase: string): boolean {
  const isIn = (html: string) => toSearchText(html).includes(phrase);
  const text = content.toLowerCase();
  if (isIn(text)) return true;
  // Some pages are stored as Markdown, whose reader takes its time.
  const words = phrase.split(' ');
  const holdsWords = (part: string) => words.every((word) => part.includes(word));
  if (words.length === 1 || /^\s*</.test(text) || !holdsWords(text)) return false;
  return text
    .split(/\n\s*\n/)
    .filter((paragraph) => paragraph.length <= MAX_PARAGRAPH_LENGTH && holdsWords(paragraph))
    .some((paragraph) =>
      isIn(
        readMarkdown(paragraph)
          .map(({ html }) => html)
          .join(''),
      ),
    );
}
