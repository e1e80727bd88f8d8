import { hideData } from '#shared/markdown/hide-data.js';
import { createMarkdownReader } from '#shared/markdown/read-markdown.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { cleanHtml } from '../../knowledge/notebook/markdown-import/clean-html.js';

/** A text as paper can show it. Its HTML reaches nothing: each picture is called by its place in `sources`. */
export type PrintableText = { html: string; sources: string[] };

/** With all that is in them: paper can show nothing of it. */
const UNPRINTABLE = 'script|style|iframe|frame|object|embed|svg|math|video|audio|form';
const UNPRINTABLE_ELEMENT = new RegExp(`<(${UNPRINTABLE})(?=[\\s/>])[^<>]*>|</(${UNPRINTABLE})\\s*>`, 'gi');
/** Of these only the tags go. */
const UNPRINTABLE_TAG =
  /<\/?(?:link|meta|base|source|track|input|details|summary|picture)(?=[\s/>])[^<>]*>/gi;

const readMarkdown = createMarkdownReader({
  checkbox: ({ checked }) => (checked ? '☑ ' : '☐ '),
  // Numbered ones are a list of sources, and others only serve links.
  def({ tag, href, title }) {
    if (!/^\d+$/.test(tag)) return '';
    const address = escapeHtml(href);
    return `<p>[${tag}]: <a href="${address}">${address}</a> ${escapeHtml(title ?? '')}</p>`;
  },
});

export function toPrintableText(markdown: string): PrintableText {
  const html = readMarkdown(markdown).map((block) => block.html);
  const { text, restore } = hideData(html.join(''));
  const sources: string[] = [];
  const clean = cleanHtml(removeElements(text).replace(UNPRINTABLE_TAG, ''), ({ src, alt }) => {
    const source = restore(src);
    const place = sources.includes(source) ? sources.indexOf(source) : sources.push(source) - 1;
    return `<img src="${place}" alt="${escapeHtml(alt)}">`;
  });
  return { html: clean, sources };
}

/** One that never ends loses its tag alone, and not the rest of the text. */
function removeElements(html: string): string {
  const tags = [...html.matchAll(UNPRINTABLE_ELEMENT)];
  const lastEnds = new Map(tags.map(({ 2: ended, index }) => [ended?.toLowerCase(), index]));
  let printable = '';
  let position = 0;
  let removed: string | undefined;
  for (const { 0: tag, 1: started, 2: ended, index } of tags) {
    if (removed && removed !== ended?.toLowerCase()) continue;
    if (!removed) printable += html.slice(position, index);
    position = index + tag.length;
    const name = started?.toLowerCase();
    removed = name && (lastEnds.get(name) ?? 0) > index ? name : undefined;
  }
  return printable + html.slice(position);
}
