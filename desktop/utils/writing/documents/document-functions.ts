import { createWorkSlices } from '#base/processes/work-slices.js';
import { parseHtml } from '../../tools/web-pages/parse-html.js';
import { toWordBlocks } from '../docx-export/word-blocks.js';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { toPrintableText } from './printable-text.js';

export type DocumentFunctions = ReturnType<typeof createDocumentFunctions>;

/** What takes too long for the thread that answers requests. */
export function createDocumentFunctions() {
  return {
    toPrintableText,
    async writeWord(title: string, html: string, pictures: (LoadedExportImage | undefined)[]) {
      const { composeDocx } = await import('../docx-export/compose-docx.js');
      return composeDocx(title, toWordBlocks(await parseHtml(html, createWorkSlices())), pictures);
    },
  };
}
