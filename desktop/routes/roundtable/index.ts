import { type Response, Router } from 'express';
import type { RoundtableEvent, RoundtableReply } from '../../../src/shared/graph/roundtable-run.js';
import { errorMessage, recordOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { estimateCosts } from '../../utils/canvas/roundtable/costs.js';
import { createLocalParticipant } from '../../utils/canvas/roundtable/local/local-participant.js';
import { orchestrateRoundtable } from '../../utils/canvas/roundtable/orchestrate-roundtable.js';
import { streamRoundtable } from '../../utils/canvas/roundtable/stream-roundtable.js';
import { createTranscriptStore } from '../../utils/canvas/roundtable/transcripts.js';
import { startNdjson } from '../../utils/system/http/streams.js';
import { createTranscriptRoutes } from './transcripts.js';

export type RoundtableRoutesContext = Pick<
  RouteContext,
  | 'KESTRELBAY_ROOT'
  | 'debugLog'
  | 'desktopApp'
  | 'getModelForProvider'
  | 'getOrchestratorModel'
  | 'localInference'
  | 'saveConversationTurn'
  | 'settingsManager'
>;

/** Several models answer one question, and one brings their answers together. */
export function createRoundtableRoutes(context: RoundtableRoutesContext) {
  const services = {
    ...context,
    transcripts: createTranscriptStore(context.KESTRELBAY_ROOT),
    runLocalParticipant: createLocalParticipant(context),
  };
  const run = (body: unknown) => orchestrateRoundtable(services, body);
  const router = Router();

  router.post('/roundtable/run', (req, res) => answer(res, run(req.body), 'Roundtable run failed'));

  router.post('/enhanced-lumora-chat', (req, res) =>
    answer(res, run(req.body), 'Enhanced Lumora roundtable failed'),
  );

  router.post('/roundtable/estimate', (req, res) => {
    res.json(estimateCosts(recordOf(recordOf(req.body).roundtableConfig)));
  });

  // Whoever leaves does not end the run: its transcript keeps what the models have said.
  router.post('/roundtable/stream', async (req, res) => {
    const stream = startNdjson(res);
    const write = (event: RoundtableEvent) => stream.write(event);
    try {
      await streamRoundtable(services, req.body, write);
    } catch (error) {
      write({ type: 'error', error: errorMessage(error) });
    }
    stream.end();
  });

  router.use(createTranscriptRoutes(services.transcripts, run));
  return router;
}

async function answer(res: Response, reply: Promise<RoundtableReply>, failure: string): Promise<void> {
  try {
    res.json(await reply);
  } catch (error) {
    res.status(500).json({ error: failure, details: errorMessage(error) });
  }
}
