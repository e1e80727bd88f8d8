import type { PictureSites, WebPictures } from '#shared/writing/writing-export.js';
import { Refusal } from '../../system/http/refusal.js';
import { loadBoundedExportImages } from '../export-images/export-images.js';
import type { DocxImageLoader } from '../export-images/image-loader.js';
import { parseInternalImageSource } from '../export-images/internal-source.js';
import { noteMissingImage } from '../export-images/missing-image.js';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { callDocumentWorker } from './call-document-worker.js';
import { noteAddress } from './footnotes.js';
import type { PrintableText } from './printable-text.js';

export const DOCX_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** What a page to print consists of, and what it has to say of its text. */
export type PrintedBody = Pick<PrintableText, 'html' | 'language' | 'direction'>;

/** Makes documents of Markdown, with its pictures in them. Each is written in a thread of its own. */
export function createDocumentWriter(imageLoader: DocxImageLoader) {
  /** Pictures take their own time, which is not the thread's. */
  const readText = (markdown: string) => callDocumentWorker((call) => call('toPrintableText', markdown));

  /** The bytes of a Word document. */
  async function writeWord(title: string, markdown: string, webPictures?: unknown): Promise<Buffer> {
    const text = await readText(markdown);
    const images = await loadBoundedExportImages(pickSources(text.sources, webPictures), imageLoader);
    return Buffer.from(await callDocumentWorker((call) => call('writeWord', title, text, images)));
  }

  /** For a page that is printed. */
  async function preparePdfBodyHtml(markdown: string, webPictures?: unknown): Promise<PrintedBody> {
    const { html, notes, sources, language, direction } = await readText(markdown);
    const images = await loadBoundedExportImages(pickSources(sources, webPictures), imageLoader);
    const printed = `${html}${listNotes(notes)}`.replace(
      /<img src="(\d+)" alt="([^"<>]*)">/g,
      (_image, place, description) => {
        const source = sources[place]!;
        const image = images.get(source);
        // Neither hosts nor files have a name that could be read as a tag.
        if (!image) return `<em>${noteMissingImage(description, source)}</em>`;
        const size = image.isFiner ? ` style="max-width: min(100%, ${image.width}px)"` : '';
        return `<img src="${toDataUrl(image)}" alt="${description}"${size}>`;
      },
    );
    return { html: printed, language, direction };
  }

  /** The text as other programs show it: with its lines, and with the profile's own pictures, which they could not ask for. */
  async function writeMarkdown(draft: string): Promise<string> {
    const [markdown, { sources }] = await callDocumentWorker((call) =>
      Promise.all([call('writeHardBreaks', draft), call('toPrintableText', draft)]),
    );
    const images = await loadBoundedExportImages(sources.filter(parseInternalImageSource), imageLoader);
    // The address of one may be the beginning of another's.
    const longestFirst = [...images].sort(([a], [b]) => b.length - a.length);
    return longestFirst.reduce((text, [source, image]) => {
      const address = toDataUrl(image);
      return text.replaceAll(source, address).replaceAll(source.replaceAll('&', '&amp;'), address);
    }, markdown);
  }

  return { writeWord, preparePdfBodyHtml, writeMarkdown };
}

/** Without those from the web, unless the user has agreed to fetching them. */
function pickSources(sources: string[], webPictures: unknown): string[] {
  if (!webPictures) return sources;
  const fromWeb = sources.filter((source) => /^https?:/i.test(source) && URL.canParse(source));
  if (webPictures === ('ask' satisfies WebPictures) && fromWeb.length > 0) {
    const pictureSites = [...new Set(fromWeb.map((source) => new URL(source).host))];
    throw new Refusal(409, 'Pictures come from other sites', { pictureSites } satisfies PictureSites);
  }
  return sources.filter((source) => !fromWeb.includes(source));
}

function listNotes(notes: string[]): string {
  const items = notes.map((note, index) => `<li id="${noteAddress(index + 1).slice(1)}">${note}</li>`);
  return items.length > 0 ? `<ol class="notes">${items.join('')}</ol>` : '';
}

function toDataUrl({ type, buffer }: LoadedExportImage): string {
  return `data:image/${type === 'jpg' ? 'jpeg' : 'png'};base64,${buffer.toString('base64')}`;
}
