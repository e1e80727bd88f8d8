import { createWorkSlices } from '#base/processes/work-slices.js';
import { toMarkdown } from '../../tools/web-pages/page-markdown.js';
import { parseHtml } from '../../tools/web-pages/parse-html.js';

/** What a page says, in Markdown: with its headings and lists, but without addresses and pictures. */
export async function toPageText(content: string): Promise<string> {
  // Some writers store Markdown already.
  if (!/^\s*</.test(content)) return content;
  const slices = createWorkSlices();
  return toMarkdown(await parseHtml(content, slices), slices);
}
