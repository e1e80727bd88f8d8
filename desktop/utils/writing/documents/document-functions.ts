import { createWorkSlices } from '#base/processes/work-slices.js';
import { readArchiveText, readDocxText } from '../../imports/documents/office/archive-text.js';
import { readPageDocument } from '../../imports/documents/page-document-text.js';
import { readRtfText } from '../../imports/documents/rtf-text.js';
import { parseHtml } from '../../tools/web-pages/parse-html.js';
import { toWordBlocks } from '../docx-export/word-blocks.js';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { toPrintableText } from './printable-text.js';

export type DocumentFunctions = ReturnType<typeof createDocumentFunctions>;

/** What takes too long for the thread that answers requests. */
export function createDocumentFunctions() {
  return {
    readArchiveText,
    readDocxText,
    readRtfText,
    readPageDocument,
    toPrintableText,
    async writeWord(title: string, html: string, pictures: (LoadedExportImage | undefined)[]) {
      const { composeDocx } = await import('../docx-export/compose-docx.js');
      return composeDocx(title, toWordBlocks(await parseHtml(html, createWorkSlices())), pictures);
    },
  };
}
