import { type Request, Router } from 'express';
import { isRecord } from '#shared/values/unknown-values.js';
import type { VersionAnswer } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import { answerPiece, findPiece, openWriting, readPathId, type WritingContext } from '../writing-context.js';

type VersionPath = { id: string; versionId: string };

/**
 * What a piece was before. The versions stand in its history, and their texts only here: at addresses of their own, as windows
 * ask again for all that begins with that of a piece whenever somebody types.
 */
export function createVersionRoutes(context: WritingContext) {
  const router = Router();
  const open = (req: Request<VersionPath>) => openWriting(context).openVersions(readPathId(req));

  router.get('/content/versions/:id/:versionId', async (req, res) => {
    const version = await open(req).read(req.params.versionId);
    if (!version) throw new Refusal(404, 'Version not found');
    res.json({ version } satisfies VersionAnswer);
  });

  /** Brings a deleted one back. */
  router.put(
    '/content/versions/:id/:versionId',
    onFailure({ error: 'Failed to bring the version back' }),
    async (req, res) => {
      if (!isRecord(req.body) || !isRecord(req.body.result)) throw new Refusal(400, 'Not a version');
      await findPiece(openWriting(context), readPathId(req));
      // The interface sends what it was answered.
      await open(req).write(req.params.versionId, req.body as RefinerHistoryEntry);
      res.json({ success: true });
    },
  );

  router.delete(
    '/content/versions/:id/:versionId',
    onFailure({ error: 'Failed to delete the version' }),
    async (req, res) => {
      const files = openWriting(context);
      const isDeleted = await open(req).remove(req.params.versionId);
      if (!isDeleted) throw new Refusal(404, 'Version not found');
      res.json(await answerPiece(files, req, { piece: await findPiece(files, readPathId(req)) }));
    },
  );

  return router;
}
