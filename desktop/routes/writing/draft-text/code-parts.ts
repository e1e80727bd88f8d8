import { splitAtCode } from '#shared/texts/split-at-code.js';

/** Changes all of a Markdown text but its code. */
export function changeProse(markdown: string, change: (prose: string) => string): string {
  return splitAtCode(markdown)
    .map(({ text, isCode }) => (isCode ? text : change(text)))
    .join('');
}

/** The same text, equally long, in which no comment in a code block can be taken for a heading. */
export function hideCodeComments(markdown: string): string {
  return splitAtCode(markdown)
    .map(({ text, isCode }) => (isCode ? text.replace(/^#/gm, '_') : text))
    .join('');
}
