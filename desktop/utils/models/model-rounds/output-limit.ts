import { supportsAdaptiveThinking } from '../chat/anthropic-helpers.js';
import type { RoundRequest } from './model-round.js';

/** Enough for tools that write whole texts. */
export const MAX_ANSWER_TOKENS = 16_384;

const MIN_TOKENS_WITH_THOUGHTS = 16_000;
const MAX_TOKENS_WITH_THOUGHTS = 64_000;

/** Whoever has Claude think counts its thoughts in. */
export function chooseOutputLimit({ model, thinking }: Pick<RoundRequest, 'model' | 'thinking'>): number {
  return thinking && supportsAdaptiveThinking(model) ? MAX_TOKENS_WITH_THOUGHTS : MAX_ANSWER_TOKENS;
}

/** What a model thinks unasked counts towards its output limit, and would leave too little for the answer. */
export function leaveRoomForThoughts(answerTokens: number): number {
  return Math.min(Math.max(4 * answerTokens, MIN_TOKENS_WITH_THOUGHTS), MAX_TOKENS_WITH_THOUGHTS);
}
