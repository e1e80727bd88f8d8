import { Router } from 'express';
import { recordOf } from '../../../../src/shared/unknown-values.js';
import { defaultPiece } from '../../../../src/shared/writing-piece.js';
import type { PieceAnswer, PieceList } from '../../../../src/shared/writing-requests.js';
import { failWith, Refusal } from '../../../utils/system/http/refusal.js';
import { createPieceSummaries } from '../../../utils/writing/pieces/piece-summaries.js';
import { changePiece, findPiece, openWriting, readPathId, type WritingContext } from '../writing-context.js';
import { applyChanges, fillNewPiece } from './piece-fields.js';

export function createPieceRoutes(context: WritingContext) {
  const { listPieces } = createPieceSummaries();
  const router = Router();

  router.get(
    '/content/pieces',
    async (_req, res) => {
      const { piecesDir } = openWriting(context);
      res.json({ pieces: await listPieces(piecesDir) } satisfies PieceList);
    },
    failWith(() => 'Failed to list pieces'),
  );

  router.get('/content/pieces/:id', async (req, res) => {
    const files = openWriting(context);
    res.json({ piece: await findPiece(files, readPathId(req)) } satisfies PieceAnswer);
  });

  router.post(
    '/content/pieces',
    async (req, res) => {
      const files = openWriting(context);
      const body = recordOf(req.body);
      const piece = defaultPiece(body.writingType);
      fillNewPiece(piece, body);
      res.json({ piece: await files.writePiece(piece) } satisfies PieceAnswer);
    },
    failWith(() => 'Failed to create piece'),
  );

  router.patch(
    '/content/pieces/:id',
    async (req, res) => {
      const files = openWriting(context);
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
      const files = openWriting(context);
      if (!(await files.deletePiece(readPathId(req)))) throw new Refusal(404, 'Piece not found');
      res.json({ success: true });
    },
    failWith(() => 'Failed to delete piece'),
  );

  return router;
}
