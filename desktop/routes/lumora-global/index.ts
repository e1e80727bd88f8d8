/*
 * Puts the assistant's routes together: its conversations, the outcomes of canvas changes and the
 * streamed turn. The turn player and the outcome route share one set of waiting changes, so that a
 * separate request can settle a change while the turn that asked for it is still streaming.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { OverlayStreamEvent } from '#shared/lumora/lumora-chat.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { startNdjson } from '../../utils/system/http/streams.js';
import { createCanvasChanges } from './canvas-changes.js';
import { createConversationRoutes } from './conversations.js';
import { createTurnPlayer, type TurnContext } from './overlay-turn.js';
import { readTurnRequest } from './turn-request.js';

/** The assistant that talks with the user over every screen. */
export function createLumoraGlobalRoutes(context: TurnContext) {
  const canvasChanges = createCanvasChanges(context.clock ?? systemClock);
  const playTurn = createTurnPlayer(context, canvasChanges);

  const router = Router();
  router.use(createConversationRoutes(context));
  router.use(canvasChanges.router);

  router.post('/lumora-global/stream', async (req, res) => {
    const stream = startNdjson(res);
    const write = (event: OverlayStreamEvent) => stream.write(event);
    try {
      const { body, kestrelbayActor: author } = req;
      await playTurn(readTurnRequest(body), { write, signal: stream.signal, author });
    } catch (error) {
      // The stream has begun by now, so even a request that cannot be read is reported as an
      // event, not as an HTTP status.
      write({ type: 'error', error: errorMessage(error) || 'Unknown error' });
    }
    stream.end();
  });

  return router;
}
