import type { ChatActions } from '../actions/chat-actions.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { STREAM_PROVIDERS } from '../streams/stream-providers.js';
import { streamTurn } from '../streams/stream-turn.js';
import { submitRoundtable } from './roundtable/submit-roundtable.js';
import { createWholeAnswerSubmitters } from './whole-answers/whole-answer-submitters.js';

type AssistantSubmitters = Pick<
  ChatActions,
  | 'submitLumoraInput'
  | 'submitClaude'
  | 'submitGemini'
  | 'submitEnhancedLumora'
  | 'submitEnhancedLumoraStream'
>;

/** Sends messages to the assistant, to roundtables, and to routes that answer as a whole. */
export function createAssistantSubmitters(canvas: CanvasOps, actions: ChatActions): AssistantSubmitters {
  const submitEnhancedLumoraStream: ChatActions['submitEnhancedLumoraStream'] = (
    message,
    inputNodeId,
    config,
  ) => void canvas.runTurn(() => submitRoundtable(canvas, { message, inputNodeId, config }));
  return {
    submitLumoraInput: (message, inputNodeId) =>
      void canvas.runTurn(() => streamTurn(canvas, STREAM_PROVIDERS.lumora, { message, inputNodeId })),
    submitEnhancedLumora: submitEnhancedLumoraStream,
    submitEnhancedLumoraStream,
    ...createWholeAnswerSubmitters(canvas, actions),
  };
}
