/*
 * Serves a piece as a download in one of three formats. Each route finds the piece, picks and
 * cleans its text, puts the title on top where the text lacks one, has the document writer convert
 * it and sends it under a dated name. Markdown is made from the draft itself, while Word and PDF
 * take the text chosen for publishing. The routes share one writer, which gets web pictures and
 * the program's own through one loader.
 */
import { type Request, type Response, Router } from 'express';
import { showsTitle, withDraftTitle } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { buildExportSlug, pickExportSource, validateDatePrefix } from '#shared/writing/writing-export.js';
import { stripAtomicBlockLabels } from '#shared/writing/writing-labels.js';
import { sendAttachment } from '../../../utils/system/http/attachment.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { createDocumentWriter, DOCX_TYPE } from '../../../utils/writing/documents/document-writer.js';
import { createDocxImageLoader } from '../../../utils/writing/export-images/image-loader.js';
import {
  findPiece,
  openWriting,
  readPathId,
  type WritingContext,
  type WritingServices,
} from '../writing-context.js';
import { composePdfPage } from './pdf-page.js';

type PieceRequest = Request<{ id: string }>;

/** A piece as a file: the draft in Markdown, or what can be published as a Word document or a PDF. */
export function createExportRoutes(context: WritingContext, { safeFetch }: WritingServices) {
  const { resolveInternalImage, printToPdf, debugLog } = context;
  const writer = createDocumentWriter(createDocxImageLoader({ safeFetch, resolveInternalImage }));
  const router = Router();

  const readRequestedPiece = (req: PieceRequest) => findPiece(openWriting(context), readPathId(req));

  function pickSource(piece: WritingPiece): string {
    // Chooses between the draft and the finalised text. A stale result is no error: the newer
    // draft goes out and the log says so.
    const { source, isStale } = pickExportSource(piece);
    if (isStale) debugLog('[writing studio] the draft is exported, as it is newer than what was finalised');
    // Texts that were copied out of a PDF hold marks such as page ends, which show as boxes.
    return addTitle(stripAtomicBlockLabels(source).replace(/[\0-\x08\v\f\x0E-\x1F]/g, ' '), piece);
  }

  router.get('/content/pieces/:id/export.md', async (req, res) => {
    const piece = await readRequestedPiece(req);
    // Takes the draft even where a finalised text exists, and skips the replacement of control
    // characters that the other formats get.
    const content = await writer.writeMarkdown(addTitle(stripAtomicBlockLabels(piece.draft), piece));
    sendPiece(req, res, piece, { ending: 'md', type: 'text/markdown; charset=utf-8', content });
  });

  router.get('/content/pieces/:id/export.docx', async (req, res) => {
    const piece = await readRequestedPiece(req);
    // The title here belongs to the document as such; the one that readers see on the page is part
    // of the source. The query value is handed on as it came, and the writer decides what it
    // means.
    const content = await writer.writeWord(
      piece.title || 'Untitled',
      pickSource(piece),
      req.query.webPictures,
    );
    sendPiece(req, res, piece, { ending: 'docx', type: DOCX_TYPE, content });
  });

  router.get('/content/pieces/:id/export.pdf', async (req, res) => {
    const piece = await readRequestedPiece(req);
    const source = pickSource(piece);
    // Checked before the pictures are loaded and the page is printed, so a piece without text
    // costs neither.
    if (!source.trim()) {
      throw new Refusal(422, 'Piece has no content to export — generate a draft first.');
    }
    const body = await writer.preparePdfBodyHtml(source, req.query.webPictures);
    // The page gets the piece as well as the body, since it shows details such as the meta title.
    const content = await printToPdf(composePdfPage(piece, body), {
      pageSize: 'Letter',
      marginsInches: { top: 1, bottom: 1, left: 1, right: 1 },
    });
    sendPiece(req, res, piece, { ending: 'pdf', type: 'application/pdf', content: Buffer.from(content) });
  });

  return router;
}

/** It may have been written into its own field only. */
function addTitle(text: string, { title, writingType }: WritingPiece): string {
  // Adding it without the check would print the headline twice in drafts that open with it.
  return showsTitle(text, title, writingType) ? text : withDraftTitle(text, title, writingType);
}

function sendPiece(
  { query }: PieceRequest,
  res: Response,
  { title }: WritingPiece,
  { ending, type, content }: { ending: string; type: string; content: string | Buffer },
): void {
  // An absent date or slug is left out together with its hyphen. With both, 2026-05-01 and
  // plans-more give "2026-05-01-plans-more.docx".
  const name = [validateDatePrefix(query.dateprefix), buildExportSlug(title)].filter(Boolean).join('-');
  sendAttachment(res, `${name}.${ending}`, type, content);
}
