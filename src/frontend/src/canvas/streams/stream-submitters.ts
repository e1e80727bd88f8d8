import type { ChatActions } from '../actions/chat-actions.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { STREAM_PROVIDERS, type StreamProvider } from './stream-providers.js';
import { streamTurn } from './stream-turn.js';

type StreamSubmitters = Pick<
  ChatActions,
  | 'submitGPT'
  | 'submitGPTStream'
  | 'submitGrokStream'
  | 'submitClaudeStream'
  | 'submitGeminiStream'
  | 'submitLocalChatStream'
>;

/** Sends messages to the providers and to models on this machine. */
export function createStreamSubmitters(canvas: CanvasOps): StreamSubmitters {
  const submitTo =
    (provider: StreamProvider): ChatActions['submitLocalChatStream'] =>
    (message, inputNodeId, model) =>
      void canvas.runTurn(() => streamTurn(canvas, provider, { message, inputNodeId, model }));

  const { gpt, grok, claude, gemini, local } = STREAM_PROVIDERS;
  const submitGPTStream = submitTo(gpt);
  return {
    submitGPT: submitGPTStream,
    submitGPTStream,
    submitGrokStream: submitTo(grok),
    submitClaudeStream: submitTo(claude),
    submitGeminiStream: submitTo(gemini),
    submitLocalChatStream: submitTo(local),
  };
}
