import { type Request, type Response, Router } from 'express';
import { htmlToMarkdownLite } from '../../../../src/shared/html-to-markdown-lite.js';
import { splitAtCode } from '../../../../src/shared/split-at-code.js';
import type { WritingPiece } from '../../../../src/shared/writing.js';
import {
  buildExportSlug,
  pickExportSource,
  validateDatePrefix,
} from '../../../../src/shared/writing-export.js';
import { stripAtomicBlockLabels } from '../../../../src/shared/writing-labels.js';
import { sendAttachment } from '../../../utils/system/http/attachment.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { DOCX_TYPE, writeDocx } from '../../../utils/writing/docx-export/write-docx.js';
import { loadBoundedExportImages } from '../../../utils/writing/export-images/export-images.js';
import { createDocxImageLoader } from '../../../utils/writing/export-images/image-loader.js';
import { detectDraftFormat } from '../draft-text/draft-format.js';
import {
  findPiece,
  openWriting,
  readPathId,
  type WritingContext,
  type WritingServices,
} from '../writing-context.js';
import { listImageSources, parseBlocks } from './markdown-blocks.js';
import { composePdfPage } from './pdf-page.js';

type PieceRequest = Request<{ id: string }>;

/** A piece as a file: the draft in Markdown, or what can be published as a Word document or a PDF. */
export function createExportRoutes(context: WritingContext, { safeFetch }: WritingServices) {
  const { resolveInternalImage, printToPdf, debugLog } = context;
  const imageLoader = createDocxImageLoader({ safeFetch, resolveInternalImage });
  const router = Router();

  const readRequestedPiece = (req: PieceRequest) => findPiece(openWriting(context), readPathId(req));

  function pickSource(piece: WritingPiece): string {
    const { source, isStale } = pickExportSource(piece);
    if (isStale) debugLog('[writing studio] the draft is exported, as it is newer than what was finalised');
    // Texts that were copied out of a PDF hold marks such as page ends, which show as boxes.
    return source.replace(/[\0-\x08\v\f\x0E-\x1F]/g, ' ');
  }

  router.get('/content/pieces/:id/export.md', async (req, res) => {
    const piece = await readRequestedPiece(req);
    const text = stripAtomicBlockLabels(piece.draft);
    sendPiece(req, res, piece, { ending: 'md', type: 'text/markdown; charset=utf-8', content: text });
  });

  router.get('/content/pieces/:id/export.docx', async (req, res) => {
    const piece = await readRequestedPiece(req);
    const source = pickSource(piece);
    const markdown = stripAtomicBlockLabels(isHtml(source) ? htmlToMarkdownLite(source) : source);
    const images = await loadBoundedExportImages(listImageSources(markdown), imageLoader);
    const content = await writeDocx(piece.title || 'Untitled', parseBlocks(markdown, images));
    sendPiece(req, res, piece, { ending: 'docx', type: DOCX_TYPE, content });
  });

  router.get('/content/pieces/:id/export.pdf', async (req, res) => {
    const piece = await readRequestedPiece(req);
    const source = pickSource(piece);
    if (!source.trim()) {
      throw new Refusal(422, 'Piece has no content to export — generate a draft first.');
    }
    const page = await composePdfPage(piece, stripAtomicBlockLabels(source), imageLoader);
    const content = await printToPdf(page, {
      pageSize: 'Letter',
      marginsInches: { top: 1, bottom: 1, left: 1, right: 1 },
    });
    sendPiece(req, res, piece, { ending: 'pdf', type: 'application/pdf', content: Buffer.from(content) });
  });

  return router;
}

/** Markdown with a piece of HTML for an example is Markdown, and so is what the editor writes with tags within lines. */
function isHtml(source: string): boolean {
  const prose = splitAtCode(source).filter(({ isCode }) => !isCode);
  const text = prose.map(({ text }) => text).join('');
  return detectDraftFormat(text.replace(/<(?:strong|em|br)\b/gi, '')) === 'html';
}

function sendPiece(
  { query }: PieceRequest,
  res: Response,
  { title }: WritingPiece,
  { ending, type, content }: { ending: string; type: string; content: string | Buffer },
): void {
  const name = [validateDatePrefix(query.dateprefix), buildExportSlug(title)].filter(Boolean).join('-');
  sendAttachment(res, `${name}.${ending}`, type, content);
}
