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

function splitParagraphs(markdown: string): string[] {
  return splitAtCode(markdown.replace(/\r\n?/g, '\n'))
    .flatMap(({ text, isCode }) => (isCode ? [text] : text.split(/\n[ \t]*(?=\n)/)))
    .map((paragraph) => paragraph.trimEnd().replace(/^\n+/, ''))
    .filter(Boolean);
}
