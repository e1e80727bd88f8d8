import { isAlwaysThinkingModel, supportsAdaptiveThinking } from '../chat/anthropic-helpers.js';
import type { RoundRequest } from './model-round.js';

/** Enough for tools that write whole texts. */
const MAX_OUTPUT_TOKENS = 16_384;
const MAX_OUTPUT_TOKENS_WITH_THINKING = 64_000;

/** Claude's thoughts take their part of the limit, and would leave too little for the answer. */
export function chooseOutputLimit({ model, thinking }: Pick<RoundRequest, 'model' | 'thinking'>): number {
  const thinks = isAlwaysThinkingModel(model) || (thinking && supportsAdaptiveThinking(model));
  return thinks ? MAX_OUTPUT_TOKENS_WITH_THINKING : MAX_OUTPUT_TOKENS;
}
