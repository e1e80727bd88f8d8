import { type Response, Router } from 'express';
import { validatePathId } from '../../../src/backend/base/paths/path-policy.js';
import { errorMessage, recordOf } from '../../../src/shared/unknown-values.js';
import { readMessage } from '../../utils/imports/transcripts/transcript-line.js';
import { createTranscripts } from '../../utils/imports/transcripts/transcripts.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ImportRoutesContext } from './import-routes-context.js';

type TranscriptRoutesContext = Pick<
  ImportRoutesContext,
  'debugLog' | 'memoryManager' | 'projectIndexUtils' | 'resolvedPaths'
>;

export function createTranscriptRoutes(context: TranscriptRoutesContext) {
  const { debugLog, resolvedPaths } = context;
  const transcripts = createTranscripts({ ...context, memoryPath: resolvedPaths.memoryPath });
  const router = Router();

  router.post('/transcripts/append', async (req, res) => {
    const { lines, graphId, projectId } = recordOf(req.body);
    if (!Array.isArray(lines) || lines.length === 0) throw new Refusal(400, 'lines array required');
    const place = { graphId: readGraphId(graphId), projectId: readProjectId(projectId) };
    await answer(res, 'Failed to append transcript', () => transcripts.append(lines.map(readMessage), place));
  });

  router.post('/transcripts/ensure-from-graph', async (req, res) => {
    const { graphId, projectId } = recordOf(req.body);
    const id = readGraphId(graphId);
    if (!id) throw new Refusal(400, 'graphId required');
    await answer(res, 'Failed to ensure transcript', () =>
      transcripts.ensureFromGraph(id, readProjectId(projectId)),
    );
  });

  async function answer(res: Response, failure: string, write: () => Promise<object>): Promise<void> {
    try {
      res.json({ success: true, ...(await write()) });
    } catch (error) {
      debugLog('[transcripts] not written');
      res.status(500).json({ error: failure, details: errorMessage(error) });
    }
  }

  return router;
}

function readGraphId(value: unknown): string | undefined {
  if (value === undefined || value === null || value === '') return undefined;
  const graphId = validatePathId(value);
  if (!graphId.ok) throw new Refusal(400, 'Invalid graph ID: expected a safe filename identifier.');
  return graphId.value;
}

function readProjectId(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined;
}
