/*
 * Offers two routes that write transcripts: one appends the lines of a finished turn, the other
 * makes the file from the saved canvas. Both check the ids before anything is written, then leave
 * the work to the same transcripts object. A Refusal answers with its own status, while other
 * errors get the text given to onFailure.
 */
import { Router } from 'express';
import { validatePathId } from '#base/paths/path-policy.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { readMessage } from '../../utils/imports/transcripts/transcript-line.js';
import { createTranscripts } from '../../utils/imports/transcripts/transcripts.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { ImportRoutesContext } from './import-routes-context.js';

type TranscriptRoutesContext = Pick<
  ImportRoutesContext,
  'debugLog' | 'memoryManager' | 'projectIndexUtils' | 'resolvedPaths'
>;

export function createTranscriptRoutes(context: TranscriptRoutesContext) {
  const { memoryManager, projectIndexUtils } = context;
  const transcripts = createTranscripts({ ...context, memoryPath: context.resolvedPaths.memoryPath });
  const router = Router();

  router.post(
    '/transcripts/append',
    onFailure({ error: 'Failed to append transcript' }),
    async (req, res) => {
      const { lines, graphId, projectId } = recordOf(req.body);
      if (!Array.isArray(lines) || lines.length === 0) throw new Refusal(400, 'lines array required');
      // An append may lack a graph id, but a malformed one is refused here, before the store is
      // asked about it.
      const place = { graphId: readGraphId(graphId), projectId: readProjectId(projectId) };
      if (await isForgotten(place)) throw new Refusal(410, 'This conversation was deleted');
      res.json({ success: true, ...(await transcripts.append(lines.map(readMessage), place)) });
    },
  );

  router.post(
    '/transcripts/ensure-from-graph',
    onFailure({ error: 'Failed to ensure transcript' }),
    async (req, res) => {
      const { graphId, projectId } = recordOf(req.body);
      const id = readGraphId(graphId);
      if (!id) throw new Refusal(400, 'graphId required');
      res.json({ success: true, ...(await transcripts.ensureFromGraph(id, readProjectId(projectId))) });
    },
  );

  /** A window that still shows it writes down the answer that was on its way. A new project may have the same canvas again. */
  async function isForgotten({ graphId, projectId }: { graphId?: string; projectId?: string }) {
    // Without a graph id there is no conversation to look up, so such lines are let through.
    if (!graphId || !(await memoryManager.wasEnded(`conversation:${graphId}`))) return false;
    // An ended conversation still takes lines if the request names a project that exists; with no
    // project, or an unknown one, the answer is 410.
    return !projectId || !(await projectIndexUtils.getProjectById(projectId));
  }

  return router;
}

/**
 * Absent and empty ids give undefined, and the caller decides whether that is an error.
 */
function readGraphId(value: unknown): string | undefined {
  if (value === undefined || value === null || value === '') return undefined;
  const graphId = validatePathId(value);
  if (!graphId.ok) throw new Refusal(400, 'Invalid graph ID: expected a safe filename identifier.');
  return graphId.value;
}

/**
 * Anything but a non-empty text counts as no project, and is not refused.
 */
function readProjectId(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined;
}
