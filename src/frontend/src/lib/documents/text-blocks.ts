import { splitAtCode } from '#shared/texts/split-at-code.js';

/** How a text is written. By this it is split into the blocks that are compared and merged. */
export type TextFormat = 'html' | 'markdown' | 'code';

/** The paragraphs, tables and the like of a text, or the lines of code. */
export function splitBlocks(text: string, format: TextFormat): string[] {
  if (format === 'code') return text.split('\n');
  if (format === 'markdown') return splitParagraphs(text);
  const { body } = new DOMParser().parseFromString(text, 'text/html');
  return Array.from(body.children, ({ outerHTML }) => outerHTML);
}

export function joinBlocks(blocks: string[], format: TextFormat): string {
  if (format === 'code') return blocks.join('\n');
  return blocks.filter(Boolean).join(format === 'markdown' ? '\n\n' : '');
}

/** At the blank lines between them; those inside of a block of code end nothing. */
function splitParagraphs(markdown: string): string[] {
  const text = markdown.replace(/\r\n?/g, '\n');
  const shape = splitAtCode(text)
    .map((part) => (part.isCode ? part.text.replace(/\n(?!$)/g, '`') : part.text))
    .join('');
  const paragraphs: string[] = [];
  let start = 0;
  for (const { index, 0: gap } of shape.matchAll(/\n(?:[ \t]*\n)+|$/g)) {
    // An empty line that somebody has left on purpose holds a blank that does not break: it is a paragraph, too.
    paragraphs.push(text.slice(start, index).replace(/^\n+|[ \t\n]+$/g, ''));
    start = index + gap.length;
  }
  return paragraphs.filter(Boolean);
}
