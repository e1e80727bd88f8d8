import { cleanHtml, escapeHtml } from '../../knowledge/notebook/markdown-import/clean-html.js';
import { loadBoundedExportImages } from './export-images.js';
import type { DocxImageLoader } from './image-loader.js';

/** The page may show its own pictures and styles, and reach nothing. */
export const PDF_EXPORT_CSP = [
  "default-src 'none'",
  "base-uri 'none'",
  "object-src 'none'",
  "frame-src 'none'",
  "frame-ancestors 'none'",
  "script-src 'none'",
  "connect-src 'none'",
  "media-src 'none'",
  "font-src 'none'",
  "form-action 'none'",
  "style-src 'unsafe-inline'",
  'img-src data:',
].join('; ');

/** With all that is in them: paper can show nothing of it. */
const UNPRINTABLE = 'script|style|iframe|frame|object|embed|svg|math|video|audio|form';
const UNPRINTABLE_ELEMENT = new RegExp(`<(${UNPRINTABLE})(?=[\\s/>])[^<>]*>|</(${UNPRINTABLE})\\s*>`, 'gi');
/** Of these only the tags go. */
const UNPRINTABLE_TAG = /<\/?(?:link|meta|base|source|track|input|details|summary)(?=[\s/>])[^<>]*>/gi;

/** Makes a page's body safe to print, with its images inside it. One that cannot be had is left out. */
export async function preparePdfBodyHtml(html: string, imageLoader: DocxImageLoader): Promise<string> {
  const body = removeElements(html).replace(UNPRINTABLE_TAG, '');
  const sources: string[] = [];
  cleanHtml(body, ({ src }) => {
    sources.push(src);
    return '';
  });
  const images = await loadBoundedExportImages(sources, imageLoader);
  return cleanHtml(body, ({ src, alt }) => {
    const image = images.get(src);
    if (!image) return '';
    const type = image.type === 'jpg' ? 'jpeg' : 'png';
    return `<img src="data:image/${type};base64,${image.buffer.toString('base64')}" alt="${escapeHtml(alt)}">`;
  });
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
