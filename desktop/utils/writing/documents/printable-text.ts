import { createWorkSlices } from '#base/processes/work-slices.js';
import { hideData } from '#shared/markdown/hide-data.js';
import { createMarkdownReader } from '#shared/markdown/read-markdown.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { DONE_SIGN, OPEN_SIGN } from '#shared/texts/task-signs.js';
import { findDirection, hasRightToLeft, type TextDirection } from '#shared/texts/text-direction.js';
import { findLanguage } from '#shared/texts/text-language.js';
import { cleanHtml } from '../../knowledge/notebook/markdown-import/clean-html.js';
import { type PageElement, textOfElement, walkElements } from '../../tools/web-pages/page-element.js';
import { parseHtml } from '../../tools/web-pages/parse-html.js';
import { FOOTNOTES, NAMED_NOTE, numberFootnotes } from './footnotes.js';
import { directBlocks, fitTables, writeHtml } from './page-layout.js';

/** A text as paper can show it. Its HTML reaches nothing: each picture is called by its place in `sources`. */
export type PrintableText = {
  html: string;
  /** The HTML of its footnotes, which it calls by their numbers. */
  notes: string[];
  sources: string[];
  /** Such as "de-DE"; undefined for a text too short to tell. */
  language?: string;
  /** How most of its words are read. */
  direction: TextDirection;
};

/** With all that is in them: paper can show nothing of it. */
const UNPRINTABLE = 'script|style|iframe|frame|object|embed|svg|math|video|audio|form';
const UNPRINTABLE_ELEMENT = new RegExp(`<(${UNPRINTABLE})(?=[\\s/>])[^<>]*>|</(${UNPRINTABLE})\\s*>`, 'gi');
/** Of these only the tags go. */
const UNPRINTABLE_TAG =
  /<\/?(?:link|meta|base|source|track|input|details|summary|picture)(?=[\s/>])[^<>]*>/gi;

const REACHABLE = /^(?:https?|mailto|tel):/i;

const readMarkdown = createMarkdownReader(
  {
    checkbox: ({ checked }) => `${checked ? DONE_SIGN : OPEN_SIGN} `,
    // Numbered ones are a list of sources, and others only serve links.
    def({ tag, href, title }) {
      if (!/^\d+$/.test(tag)) return '';
      const address = escapeHtml(href);
      return `<p>[${tag}]: <a href="${address}">${address}</a> ${escapeHtml(title ?? '')}</p>`;
    },
  },
  FOOTNOTES,
);

export async function toPrintableText(markdown: string): Promise<PrintableText> {
  const html = readMarkdown(markdown).map((block) => block.html);
  const { text, restore } = hideData(html.join(''));
  const sources: string[] = [];
  const clean = cleanHtml(removeElements(text).replace(UNPRINTABLE_TAG, ''), ({ src, alt }) => {
    const source = restore(src);
    const place = sources.includes(source) ? sources.indexOf(source) : sources.push(source) - 1;
    return `<img src="${place}" alt="${escapeHtml(alt)}">`;
  });
  const page = await parseHtml(clean, createWorkSlices());
  const words = textOfElement(page);
  dropLinks(page);
  const notes = numberFootnotes(page);
  for (const part of [page, ...notes]) {
    if (hasRightToLeft(words)) directBlocks(part);
    fitTables(part);
  }
  return {
    html: writeHtml(page.children),
    notes: notes.map(({ children }) => writeHtml(children)),
    sources,
    language: findLanguage(words),
    direction: findDirection(words) ?? 'ltr',
  };
}

/** On paper, an address within the notebook would lead to the folder in which the document was made. */
function dropLinks(page: PageElement): void {
  for (const { name, attributes } of walkElements(page)) {
    const address = name === 'a' ? attributes.get('href') : undefined;
    if (address && !REACHABLE.test(address) && !address.startsWith(NAMED_NOTE)) attributes.delete('href');
  }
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
