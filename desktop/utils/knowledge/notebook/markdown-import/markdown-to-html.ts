import { createMarkdownReader } from '#shared/markdown/read-markdown.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { cleanHtml, type WriteImage } from './clean-html.js';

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
  code: ({ text, lang }) => preformatted(text, lang),
  // The page keeps the links themselves, and nobody could see where others lead.
  def: ({ raw }) => `<p>${escapeHtml(raw.trim())}</p>`,
});

/** Turns a page of an export into one of the notebook, which may be shown anywhere. */
export function markdownToHtml(markdown: string, writeImage?: WriteImage): string {
  const html = readMarkdown(markdown).map((block) => block.html);
  return cleanHtml(html.join('').trim(), writeImage);
}

/** The pictures that lie on this computer stand in its HTML as their places in `pictures`, between two `\0`. */
export type PageHtml = { html: string; pictures: { src: string; alt: string }[] };

const WITH_SCHEME = /^(?!data:)[a-z][a-z\d+.-]*:/i;

export function toPageHtml(markdown: string): PageHtml {
  const pictures: PageHtml['pictures'] = [];
  const html = markdownToHtml(markdown, (picture) =>
    WITH_SCHEME.test(picture.src) ? undefined : `\0${pictures.push(picture) - 1}\0`,
  );
  return { html, pictures };
}

export function preformatted(text: string, language = ''): string {
  // Behind the language, some programs keep a title or the lines to be marked.
  const [name = ''] = language.split(/[\s{]/);
  const label = name && ` class="language-${escapeHtml(name)}"`;
  return `<pre><code${label}>${escapeHtml(text.replace(/\n$/, ''))}</code></pre>`;
}
