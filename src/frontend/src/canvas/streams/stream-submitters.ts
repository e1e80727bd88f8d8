import { FAMILY_KEYS, MODEL_FAMILIES, type ModelFamily, mapBy } from '#shared/models/catalog.js';
import type { ChatActions } from '../actions/chat-actions.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { STREAM_PROVIDERS, type StreamProvider } from './stream-providers.js';
import { streamTurn } from './stream-turn.js';

type StreamSubmitters = Pick<
  ChatActions,
  `submit${ModelFamily}Stream` | 'submitGPT' | 'submitLocalChatStream'
>;

/** Sends messages to the providers and to models on this machine. */
export function createStreamSubmitters(canvas: CanvasOps): StreamSubmitters {
  const submitTo =
    (provider: StreamProvider): ChatActions['submitLocalChatStream'] =>
    (message, inputNodeId, model) =>
      void canvas.runTurn(() => streamTurn(canvas, provider, { message, inputNodeId, model }));

  const submitters = mapBy(
    (id) => `submit${MODEL_FAMILIES[id]}Stream` as const,
    (_provider, id) => submitTo(STREAM_PROVIDERS[FAMILY_KEYS[id]]),
  );
  return {
    ...submitters,
    submitGPT: submitters.submitGPTStream,
    submitLocalChatStream: submitTo(STREAM_PROVIDERS.local),
  };
}
