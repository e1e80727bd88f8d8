/*
 * Lists stored roundtable runs, hands one out as it was stored, and feeds one back into run for a
 * new reply. Reading and rerunning share find, which turns a missing id into a 400 and an unknown
 * one into a 404. The run function comes from the caller, so a rerun takes the same way as a fresh
 * request.
 */
import { Router } from 'express';
import type { RoundtableReply, RoundtableRun } from '#shared/graph/roundtable-run.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { TranscriptStore } from '../../utils/canvas/roundtable/transcripts.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

const DEFAULT_LIMIT = 50;
const MAX_LIMIT = 200;

/** Stored runs: listed, read and run again. */
export function createTranscriptRoutes(
  transcripts: TranscriptStore,
  run: (body: unknown) => Promise<RoundtableReply>,
) {
  const router = Router();

  router.get('/roundtable/transcripts', async (req, res) => {
    // "abc" and 0 both fall back to 50, and 500 is cut to 200 below.
    const limit = Number.parseInt(textOf(req.query.limit), 10) || DEFAULT_LIMIT;
    const found = await transcripts.list(Math.min(limit, MAX_LIMIT));
    res.json({ count: found.length, transcripts: found });
  });

  router.get(
    '/roundtable/transcripts/:runId',
    onFailure({ error: 'Failed to fetch transcript' }),
    async (req, res) => void res.type('json').send(await find(req.params.runId)),
  );

  /** The old run stays as it is; this is a new one. */
  router.post('/roundtable/rerun', onFailure({ error: 'Failed to rerun transcript' }), async (req, res) => {
    const { runId, synthesisOnly = true } = recordOf(req.body);
    // A transcript that is not valid JSON throws here, which ends as the 500 of onFailure.
    const stored: RoundtableRun = recordOf(JSON.parse(await find(runId)));
    const { input, config, context, results = [] } = stored;
    // The stored answers go along with synthesisOnly, true unless the body says otherwise, so the
    // models need not be asked for them again.
    const reply = await run({
      message: input?.message ?? '',
      chatHistory: input?.chatHistory,
      roundtableConfig: config?.roundtableConfig,
      currentGraphId: context?.graphId,
      currentProjectId: context?.projectId,
      synthesisOnly,
      roundtableResults: results,
    });
    res.json(reply);
  });

  async function find(runId: unknown): Promise<string> {
    if (typeof runId !== 'string' || !runId.trim()) throw new Refusal(400, 'Missing runId');
    const transcript = await transcripts.read(runId);
    if (transcript === null) throw new Refusal(404, 'Transcript not found');
    return transcript;
  }

  return router;
}
