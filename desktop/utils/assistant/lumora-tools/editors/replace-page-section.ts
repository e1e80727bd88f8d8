import { decodeHTML } from 'entities';
import { keepLetterForms } from '#shared/texts/letter-forms.js';
import { markdownToHtml } from '../../../knowledge/notebook/markdown-import/markdown-to-html.js';
import { ToolError } from '../tool-error.js';
import { replaceSection } from './replace-section.js';
import type { Section } from './section.js';

const MARKDOWN_PAGE = {
  text: 'current page',
  ifTwice:
    'Use find_and_replace_in_notebook_page with more context, or update_notebook_page to rewrite the whole page.',
  ifMissing: 'Re-read the page via read-notebook-page and use the exact heading line including hashes.',
};

/** Replaces all that follows a heading of a page, up to the next heading of the same or a higher level. */
export function replacePageSection(page: string, section: Section): string {
  if (isHtml(page)) return replaceHtmlSection(page, section);
  // Within Markdown, HTML goes on until the next empty line.
  const newContent = `\n${section.newContent.trim()}\n\n`;
  return replaceSection(page, { ...section, newContent }, MARKDOWN_PAGE);
}

function replaceHtmlSection(html: string, { level, title, newContent }: Section): string {
  const wanted = normalize(title);
  const ends = findHeadings(html, level)
    .filter(({ text }) => normalize(text) === wanted)
    .map(({ end }) => end);
  const [start] = ends;
  if (start === undefined) {
    throw new ToolError(
      `heading "${title}" not found as an <h${level}> in the current page content. Re-read the page via read-notebook-page and check that the heading exists at level ${level} (number of \`#\` characters in your heading argument).`,
    );
  }
  if (ends.length > 1) {
    throw new ToolError(
      `heading "${title}" appears ${ends.length} times as an <h${level}> in the current page. Use find_and_replace_in_notebook_page with more context, or update_notebook_page to rewrite the whole page.`,
    );
  }
  const rest = html.slice(start);
  const next = rest.search(new RegExp(`<h[1-${level}](?:\\s[^<>]*)?>`, 'i'));
  return html.slice(0, start) + toHtml(newContent) + (next < 0 ? '' : rest.slice(next));
}

/** Some models write Markdown all the same. Within HTML, the lines of its tables and lists would run into one. */
function toHtml(content: string): string {
  return isHtml(content) ? content : markdownToHtml(content);
}

/** Some pages are kept as Markdown, by imports and by other programs. */
function isHtml(content: string): boolean {
  return /^\s*(?:<|$)/.test(content);
}

/** The headings of one level: what stands in them, and where they end. */
function findHeadings(html: string, level: number): { text: string; end: number }[] {
  const headings: { text: string; end: number }[] = [];
  const closing = new RegExp(`</h${level}\\s*>`, 'gi');
  for (const { 0: tag, index } of html.matchAll(new RegExp(`<h${level}(?:\\s[^<>]*)?>`, 'gi'))) {
    closing.lastIndex = index;
    const end = closing.exec(html);
    if (!end) break;
    headings.push({ text: html.slice(index + tag.length, end.index), end: closing.lastIndex });
  }
  return headings;
}

function normalize(text: string): string {
  return decodeHTML(keepLetterForms(text).replace(/<[^<>]+>/g, ''))
    .replace(/\s+/g, ' ')
    .trim();
}
