import { loadBoundedExportImages } from '../export-images/export-images.js';
import type { DocxImageLoader } from '../export-images/image-loader.js';
import { parseInternalImageSource } from '../export-images/internal-source.js';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { callDocumentWorker } from './call-document-worker.js';

export const DOCX_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** Makes documents of Markdown, with its pictures in them. Each is written in a thread of its own. */
export function createDocumentWriter(imageLoader: DocxImageLoader) {
  /** The bytes of a Word document. */
  function writeWord(title: string, markdown: string): Promise<Buffer> {
    return callDocumentWorker(async (call) => {
      const { html, sources } = await call('toPrintableText', markdown);
      const images = await loadBoundedExportImages(sources, imageLoader);
      const pictures = sources.map((source) => images.get(source));
      return Buffer.from(await call('writeWord', title, html, pictures));
    });
  }

  /** For a page that is printed. A picture that cannot be had is left out. */
  async function preparePdfBodyHtml(markdown: string): Promise<string> {
    const { html, sources } = await callDocumentWorker((call) => call('toPrintableText', markdown));
    const images = await loadBoundedExportImages(sources, imageLoader);
    return html.replace(/<img src="(\d+)"([^<>]*)>/g, (_image, place, description) => {
      const image = images.get(sources[place]!);
      return image ? `<img src="${toDataUrl(image)}"${description}>` : '';
    });
  }

  /** The text with the profile's own pictures in it, which no other program could ask for. */
  async function embedPictures(markdown: string): Promise<string> {
    const { sources } = await callDocumentWorker((call) => call('toPrintableText', markdown));
    const images = await loadBoundedExportImages(sources.filter(parseInternalImageSource), imageLoader);
    return [...images].reduce((text, [source, image]) => {
      const address = toDataUrl(image);
      return text.replaceAll(source, address).replaceAll(source.replaceAll('&', '&amp;'), address);
    }, markdown);
  }

  return { writeWord, preparePdfBodyHtml, embedPictures };
}

function toDataUrl({ type, buffer }: LoadedExportImage): string {
  return `data:image/${type === 'jpg' ? 'jpeg' : 'png'};base64,${buffer.toString('base64')}`;
}
