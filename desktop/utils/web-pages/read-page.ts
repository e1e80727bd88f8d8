import { createWorkSlices } from '../../../src/backend/base/processes/work-slices.js';
import { toPlainText } from '../web-search/html-text.js';
import { findArticle } from './find-article.js';
import { type PageFacts, readFacts } from './page-facts.js';
import { toMarkdown } from './page-markdown.js';
import { parseHtml } from './parse-html.js';

export type ReadablePage = PageFacts & {
  /** The article in Markdown. Callers cut it to their length, never the page before. */
  text: string;
};

/** What a person would read of a web page: its article, without menus, notices and teasers. */
export async function readPage(html: string): Promise<ReadablePage> {
  const slices = createWorkSlices();
  const page = await parseHtml(html, slices);
  if (!page) return { title: '', text: toPlainText(html) };
  return { ...readFacts(page), text: await toMarkdown(await findArticle(page, slices), slices) };
}
