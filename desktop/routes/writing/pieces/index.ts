/*
 * Serves the pieces over HTTP: listing, reading, creating, changing, restoring and deleting them.
 * Each handler opens the writing files from the context and leaves the rules for single fields to
 * the setters and readers of piece-fields. A change to a stored piece runs as a callback inside
 * changePiece, while creating and restoring write a whole piece at once. Clashes and missing
 * pieces are raised as a Refusal with its status.
 */
import { Router } from 'express';
import { recordOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import type { PieceAnswer, PieceList } from '#shared/writing/writing-requests.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import { hydratePiece } from '../../../utils/writing/pieces/hydrate-records.js';
import { createPieceSummaries } from '../../../utils/writing/pieces/piece-summaries.js';
import {
  answerPiece,
  changePiece,
  findPiece,
  openWriting,
  piecesInMaking,
  readPathId,
  type WritingContext,
} from '../writing-context.js';
import { applyChanges, fillNewPiece } from './piece-fields.js';

export function createPieceRoutes(context: WritingContext) {
  const { listPieces } = createPieceSummaries();
  const router = Router();

  router.get('/content/pieces', onFailure({ error: 'Failed to list pieces' }), async (_req, res) => {
    const { piecesDir } = openWriting(context);
    const pieces = await listPieces(piecesDir);
    // The mark is set on a copy for the answer, from the ids held in memory, and is not written to
    // the piece.
    res.json({
      pieces: pieces.map((piece) => (piecesInMaking.has(piece.id) ? { ...piece, isInMaking: true } : piece)),
    } satisfies PieceList);
  });

  router.get('/content/pieces/:id', async (req, res) => {
    const files = openWriting(context);
    res.json(await answerPiece(files, req, { piece: await findPiece(files, readPathId(req)) }));
  });

  router.post('/content/pieces', onFailure({ error: 'Failed to create piece' }), async (req, res) => {
    const files = openWriting(context);
    const body = recordOf(req.body);
    // The type has to be settled first, because the default length in the brief depends on it.
    const piece = defaultPiece(body.writingType);
    fillNewPiece(piece, body);
    res.json({ piece: await files.writePiece(piece) } satisfies PieceAnswer);
  });

  router.patch('/content/pieces/:id', onFailure({ error: 'Failed to update piece' }), async (req, res) => {
    const files = openWriting(context);
    // True for a body of exactly draft and draftBase. With a title as a third key it is an
    // ordinary save.
    const body = recordOf(req.body);
    // The user goes on in the text, which is saved again in a moment.
    const isTyped = typeof body.draftBase === 'string' && Object.keys(body).length === 2 && 'draft' in body;
    // Works on the piece that changePiece hands in, not on one read beforehand, so that saves at
    // the same time do not undo each other.
    const change = (piece: WritingPiece) => applyChanges(piece, body);
    const piece = await changePiece(files, readPathId(req), change, { isTyped });
    res.json(await answerPiece(files, req, { piece }));
  });

  /** Brings a deleted piece back, with all that it had. */
  router.put(
    '/content/pieces/:id',
    onFailure({ error: 'Failed to bring the piece back' }),
    async (req, res) => {
      const files = openWriting(context);
      const id = readPathId(req);
      // Restoring must not overwrite a piece that is stored under this id.
      if (await files.readPiece(id)) throw new Refusal(409, 'The piece is there already');
      // The id of the path comes last and so wins over one in the body.
      const piece = await files.writePiece({ ...hydratePiece(recordOf(req.body)), id });
      res.json(await answerPiece(files, req, { piece }));
    },
  );

  router.delete('/content/pieces/:id', onFailure({ error: 'Failed to delete piece' }), async (req, res) => {
    const files = openWriting(context);
    if (!(await files.deletePiece(readPathId(req)))) throw new Refusal(404, 'Piece not found');
    res.json({ success: true });
  });

  return router;
}
