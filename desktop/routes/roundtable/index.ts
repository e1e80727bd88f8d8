/*
 * Serves the roundtable: a run answered in one piece, a run told as a stream of events, a cost
 * estimate, and the stored transcripts. The run and stream routes share one set of services, so
 * their runs use the same transcript store that the transcript routes read from. Deletions in
 * memoryManager are passed on to that store, for which createRoundtableRoutes subscribes once when
 * it is called.
 */
import { type Request, Router } from 'express';
import type { RoundtableEvent } from '#shared/graph/roundtable-run.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { estimateCosts } from '../../utils/canvas/roundtable/costs.js';
import { createLocalParticipant } from '../../utils/canvas/roundtable/local/local-participant.js';
import { orchestrateRoundtable } from '../../utils/canvas/roundtable/orchestrate-roundtable.js';
import { streamRoundtable } from '../../utils/canvas/roundtable/stream-roundtable.js';
import { createTranscriptStore } from '../../utils/canvas/roundtable/transcripts.js';
import type { ChatReader } from '../../utils/models/chat/ask-chat-route.js';
import { beginText } from '../../utils/models/model-policy/write-text.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { createTranscriptRoutes } from './transcripts.js';

export type RoundtableRoutesContext = Pick<
  RouteContext,
  | 'KESTRELBAY_ROOT'
  | 'debugLog'
  | 'desktopApp'
  | 'errands'
  | 'getModelForProvider'
  | 'getOrchestratorModel'
  | 'keptAnswers'
  | 'localInference'
  | 'memoryManager'
  | 'saveConversationTurn'
  | 'settingsManager'
>;

/** Several models answer one question, and one brings their answers together. */
export function createRoundtableRoutes(context: RoundtableRoutesContext) {
  const transcripts = createTranscriptStore(context.KESTRELBAY_ROOT);
  // Transcripts repeat what was said, so what memory loses must go from them too: whole
  // conversations first if any ended, then the single lost texts.
  context.memoryManager.onDeleted(async ({ ended, lost = [] }) => {
    if (ended) await transcripts.forgetConversations(ended);
    await transcripts.forgetSaid(lost);
  });
  const services = {
    ...context,
    transcripts,
    runLocalParticipant: createLocalParticipant(context),
  };
  // Without a reader the caller gets just the finished reply; /roundtable/run passes one to hand
  // on words and the signal to stop.
  const run = (body: unknown, reader?: ChatReader) => orchestrateRoundtable(services, body, reader);
  const router = Router();

  router.post(
    '/roundtable/run',
    onFailure({ error: 'Roundtable run failed' }),
    context.errands.route(nameSynthesis, ({ body }, { signal, tellWords }) =>
      run(body, { signal, onText: beginText(tellWords) }),
    ),
  );

  router.post(
    '/enhanced-lumora-chat',
    onFailure({ error: 'Enhanced Lumora roundtable failed' }),
    async (req, res) => {
      res.json(await run(req.body));
    },
  );

  router.post('/roundtable/estimate', (req, res) => {
    res.json(estimateCosts(recordOf(recordOf(req.body).roundtableConfig)));
  });

  // Whoever leaves does not end the run: its transcript keeps what the models have said.
  router.post('/roundtable/stream', async (req, res) => {
    const stream = context.keptAnswers.startAnswer(req, res);
    const write = (event: RoundtableEvent) => stream.write(event);
    try {
      await streamRoundtable(services, req.body, { ...stream, write });
    } catch (error) {
      // The stream has already been started, so a failure is told as an event in it, and the end
      // below follows in both cases.
      write({ type: 'error', error: errorMessage(error) });
    }
    stream.end();
  });

  router.use(createTranscriptRoutes(services.transcripts, run));
  return router;
}

/** Only a node waits for its synthesis while the user is elsewhere. */
function nameSynthesis({ body }: Request): string | null {
  // A place "n1" gives "synthesis/n1"; an empty one gives null.
  const place = textOf(recordOf(body).place);
  return place ? `synthesis/${place}` : null;
}
