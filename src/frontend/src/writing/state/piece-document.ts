/*
 * Describes a piece to the general document code: how it is loaded, saved, made anew and merged.
 * The draft is its text and travels apart from the other fields, because `findChanges` does not
 * compare drafts. Requests for a piece pass through `askPiece`, so a missing title is an empty
 * text from there on.
 */
import type { DocumentKind, SentText } from '#lib/documents/document-kind.js';
import { createSaveQueue } from '#lib/documents/save-queue.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceAnswer, PieceChanges } from '#shared/writing/writing-requests.js';
import { EDITABLE_FIELDS, findChanges, mergeAnswer } from './piece-changes.js';
import { askWriting, PIECES, type WritingRequest } from './writing-requests.js';

export const PIECE_KIND: DocumentKind<WritingPiece> = {
  name: 'piece',
  format: 'markdown',
  readText: ({ draft }) => draft,
  withText: (piece, draft) => ({ ...piece, draft }),
  fields: EDITABLE_FIELDS,
  titleOf: ({ title }) => title.trim() || 'Untitled',
  addressOf: (id) => `${PIECES}/${id}`,
  queue: createSaveQueue(),
  load: (id) => askPiece(`/${id}`, { failure: 'Failed to load piece', method: 'GET' }),
  async save(piece, stored, text) {
    const saved = await sendChanges(piece.id, findChanges(piece, stored), text);
    // Not awaited: the save is done whether or not the list has been loaded again.
    void reloadPieceList();
    return saved;
  },
  // Takes two requests. The first makes a piece from type and draft alone; the second compares
  // with what the server made and sends the rest, such as title and sources, without sending the
  // draft again.
  async createAnew(piece) {
    const { writingType, draft } = piece;
    const created = await askPiece('', { failure: 'Save failed', body: { writingType, draft } });
    const saved = await sendChanges(created.id, findChanges(piece, created));
    void reloadPieceList();
    return saved;
  },
  findChanges,
  merge: mergeAnswer,
};

export async function askPiece(
  path: string,
  request: WritingRequest & { failure: string },
): Promise<WritingPiece> {
  const { piece } = await askWriting<PieceAnswer>(PIECES + path, request);
  // Pieces of early versions may have no title yet.
  return { ...piece, title: piece.title ?? '' };
}

export function reloadPieceList(): Promise<void> {
  return reloadAnswers(PIECES);
}

function sendChanges(id: string, changes: PieceChanges, text?: SentText): Promise<WritingPiece> {
  // Without a `text` the body has no `draft` key at all. With one, the base goes along to say
  // which text the new one grew from.
  const body = { ...changes, ...(text && { draft: text.text, draftBase: text.base }) };
  return askPiece(`/${id}`, { failure: 'Save failed', method: 'PATCH', body });
}
