import { createWorkSlices } from '#base/processes/work-slices.js';
import { extractArticle } from './extract-article.js';
import { findArticle } from './find-article.js';
import type { PageElement } from './page-element.js';
import { type PageFacts, readFacts } from './page-facts.js';
import { toMarkdown } from './page-markdown.js';
import { parseHtml } from './parse-html.js';

type ReadablePage = PageFacts & {
  /** The article in Markdown. Callers cut it to their length, never the page before. */
  text: string;
};

/** Reading views take nothing shorter for an article. */
const SHORTEST_ARTICLE = 500;

/** What a person would read of a web page: its article, without menus, notices and teasers. */
export async function readPage(html: string): Promise<ReadablePage> {
  const slices = createWorkSlices();
  const page = await parseHtml(html, slices);
  const readMainPart = async (part: PageElement) => toMarkdown(await findArticle(part, slices), slices);
  const facts = await readFacts(page, slices);
  const mainPart = await readMainPart(page);
  if (mainPart.length < SHORTEST_ARTICLE) return { ...facts, text: mainPart };
  const text = await readMainPart(await parseHtml(await extractArticle(html), slices));
  // So little of a page is one of its comments rather than the article.
  return { ...facts, text: text.length < mainPart.length / 4 ? mainPart : text };
}
