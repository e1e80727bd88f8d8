/*
 * Lists, reads, creates, changes and deletes the pieces of the writing studio. Each route opens
 * the studio files anew, because another profile may be active by the next request, and without
 * one openStudio refuses with a 503. Fields from a request body reach a piece through fillNewPiece
 * or applyChanges.
 */
import { Router } from 'express';
import { recordOf } from '../../../../src/shared/records.js';
import { defaultPiece } from '../../../../src/shared/writing-piece.js';
import type { PieceAnswer, PieceList } from '../../../../src/shared/writing-requests.js';
import { failWith, Refusal } from '../../../utils/http/refusal.js';
import { createPieceSummaries } from '../../../utils/writing-studio/piece-summaries.js';
import { changePiece, findPiece, openStudio, readPathId, type StudioContext } from '../studio.js';
import { applyChanges, fillNewPiece } from './piece-fields.js';

export function createPieceRoutes(context: StudioContext) {
  // Created once for the router, so all list requests share it.
  const { listPieces } = createPieceSummaries();
  const router = Router();

  router.get(
    '/content/pieces',
    async (_req, res) => {
      const { piecesDir } = openStudio(context);
      res.json({ pieces: await listPieces(piecesDir) } satisfies PieceList);
    },
    failWith(() => 'Failed to list pieces'),
  );

  router.get('/content/pieces/:id', async (req, res) => {
    const files = openStudio(context);
    res.json({ piece: await findPiece(files, readPathId(req)) } satisfies PieceAnswer);
  });

  router.post(
    '/content/pieces',
    async (req, res) => {
      const files = openStudio(context);
      const body = recordOf(req.body);
      const piece = defaultPiece(body.writingType);
      // Fills the default piece in place, and nothing is stored until writePiece below.
      fillNewPiece(piece, body);
      res.json({ piece: await files.writePiece(piece) } satisfies PieceAnswer);
    },
    failWith(() => 'Failed to create piece'),
  );

  router.patch(
    '/content/pieces/:id',
    async (req, res) => {
      const files = openStudio(context);
      // The inner piece is the stored one, which the callback changes in place. The outer one is
      // what changePiece gives back, and an unknown id ends there as a 404.
      const piece = await changePiece(files, readPathId(req), (piece) => {
        applyChanges(piece, recordOf(req.body));
      });
      res.json({ piece } satisfies PieceAnswer);
    },
    failWith(() => 'Failed to update piece'),
  );

  router.delete(
    '/content/pieces/:id',
    async (req, res) => {
      const files = openStudio(context);
      // A false from deletePiece means there was nothing to delete.
      if (!(await files.deletePiece(readPathId(req)))) throw new Refusal(404, 'Piece not found');
      res.json({ success: true });
    },
    failWith(() => 'Failed to delete piece'),
  );

  return router;
}
