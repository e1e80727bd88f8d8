/*
 * Follows an electronic book from its container to its package description, and from there through
 * the reading order to the chapters, which become Markdown one after another.
 */
import { posix } from 'node:path';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { decodeAddress } from '#shared/texts/decode-address.js';
import { toMarkdown } from '../../../tools/web-pages/page-markdown.js';
import { parseHtml } from '../../../tools/web-pages/parse-html.js';
import type { DocumentParts } from '../document-parts.js';
import { readXml } from './read-xml.js';

/** The chapters of an electronic book in their order, as Markdown. Null when the archive holds none. */
export async function readBookText(parts: DocumentParts): Promise<string | null> {
  const container = await parts.read('META-INF/container.xml');
  // Null sends readWith on to its next reader.
  if (container === null) return null;
  let packageFile = '';
  readXml(container, {
    open(_name, attributes) {
      // The first path found wins; later ones are ignored.
      packageFile ||= attributes['full-path'] ?? '';
    },
  });
  const description = await parts.read(packageFile);
  if (description === null) return null;

  const files = new Map<string, string>();
  const chapters: string[] = [];
  readXml(description, {
    open(name, { id = '', href = '', idref = '' }) {
      // Paths count from the package file: in "OEBPS/book.opf", "text/one.xhtml" becomes
      // "OEBPS/text/one.xhtml". An itemref finds only items read before it.
      if (name === 'item') files.set(id, posix.join(posix.dirname(packageFile), decodeAddress(href)));
      else if (name === 'itemref') chapters.push(files.get(idref) ?? '');
    },
  });
  const texts: string[] = [];
  const slices = createWorkSlices();
  for (const chapter of chapters) {
    const page = await parts.read(chapter);
    // A chapter that reads as null is left out, and the rest still follow.
    if (page !== null) texts.push(await toMarkdown(await parseHtml(page, slices), slices));
  }
  return texts.join('\n\n');
}
