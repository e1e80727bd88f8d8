import { EMPTY_LINE } from './empty-lines.js';

/** Reads HTML into elements from which the editor can make a document. */
export function readHtml(html: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  // An item of the editor's lists begins with a paragraph, and would be taken apart without.
  for (const block of body.querySelectorAll(
    'li > :is(ul, ol, h1, h2, h3, h4, h5, h6, pre, blockquote, table)',
  )) {
    const isFirst = !block.previousElementSibling && !block.previousSibling?.textContent?.trim();
    if (isFirst) block.before(body.ownerDocument.createElement('p'));
  }
  // In the editor an empty line needs nothing to be seen, and whoever writes in it begins at its start.
  for (const line of body.querySelectorAll('p')) {
    if (line.textContent === EMPTY_LINE && line.childElementCount === 0) line.replaceChildren();
  }
  return body;
}
