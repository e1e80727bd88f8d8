/*
 * Gathers the work on documents that a worker thread runs, and gives its callers the matching
 * type. Most functions are passed on as they are; the Word writer parses the HTML parts and hands
 * their blocks to the composer.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import { readArchiveText, readDocxText } from '../../imports/documents/office/archive-text.js';
import { readPageDocument } from '../../imports/documents/page-document-text.js';
import { readRtfText } from '../../imports/documents/rtf-text.js';
import { toPageHtml } from '../../knowledge/notebook/markdown-import/markdown-to-html.js';
import { parseHtml } from '../../tools/web-pages/parse-html.js';
import { toWordBlocks } from '../docx-export/word-blocks.js';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { writeHardBreaks } from './hard-breaks.js';
import { type PrintableText, toPrintableText } from './printable-text.js';

export type DocumentFunctions = ReturnType<typeof createDocumentFunctions>;

/** What takes too long for the thread that answers requests. */
export function createDocumentFunctions() {
  return {
    readArchiveText,
    readDocxText,
    readRtfText,
    readPageDocument,
    toPageHtml,
    toPrintableText,
    writeHardBreaks,
    async writeWord(
      title: string,
      { html, notes, ...text }: PrintableText,
      images: Map<string, LoadedExportImage>,
    ) {
      // Loaded on the first call, so that the other functions do without it.
      const { composeDocx } = await import('../docx-export/compose-docx.js');
      const read = async (part: string) => toWordBlocks(await parseHtml(part, createWorkSlices()));
      // `Promise.all` keeps the order: the body is first, the notes follow in theirs. With two
      // notes, three parts are read and `others` holds two.
      const [blocks, ...others] = await Promise.all([html, ...notes].map(read));
      return composeDocx({ ...text, title, blocks: blocks!, notes: others, images });
    },
  };
}
