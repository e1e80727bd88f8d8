import { createMarkdownReader } from '#shared/markdown/read-markdown.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { cleanHtml, type WriteImage } from './clean-html.js';

/** Longer texts would keep all requests waiting while they are converted. */
const MAX_LENGTH = 100_000;

const readMarkdown = createMarkdownReader({
  list(list) {
    if (list.ordered || !list.items.every(({ task }) => task)) return false;
    const items = list.items.map(({ checked, tokens }) => {
      const content = this.parser.parse(tokens).replace(/^(<p>)?\[.\] ?/, '$1');
      return `<li data-type="taskItem" data-checked="${Boolean(checked)}">${content}</li>`;
    });
    return `<ul data-type="taskList">${items.join('')}</ul>`;
  },
  // Among other items it stays as written.
  checkbox: ({ checked }) => (checked ? '[x] ' : '[ ] '),
  code: ({ text }) => preformatted(text),
  // The page keeps the links themselves, and nobody could see where others lead.
  def: ({ raw }) => `<p>${escapeHtml(raw.trim())}</p>`,
});

/** Turns a page of an export into one of the notebook, which may be shown anywhere. */
export function markdownToHtml(markdown: string, writeImage?: WriteImage): string {
  if (markdown.length > MAX_LENGTH) return preformatted(markdown);
  const html = readMarkdown(markdown).map((block) => block.html);
  return cleanHtml(html.join('').trim(), writeImage);
}

function preformatted(text: string): string {
  return `<pre><code>${escapeHtml(text.replace(/\n$/, ''))}</code></pre>`;
}
