import { findAnswerer } from '#shared/models/serving-model.js';
import type { ProposedToolCall, RoundAnswer } from './model-round.js';

/** How an answer ended, as far as the provider says. */
export type Ending = Pick<RoundAnswer, 'refusal'> & {
  stopReason: Exclude<RoundAnswer['stopReason'], 'tools'>;
};

type FoundAnswer = Omit<RoundAnswer, 'stopReason' | 'thoughts' | 'usage'> &
  Ending & {
    thoughts?: string[];
    usage: RoundAnswer['usage'] | null;
    /** Who has answered, as the provider says. */
    namedModel: string | null | undefined;
  };

const NO_TOKENS = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheCreationTokens: 0 };

const CUT_SHORT = 'the answer ended in the middle of them';

/** Adds what holds for the answers of all providers. */
export function finishAnswer({
  stopReason,
  toolCalls,
  thoughts,
  usage,
  model,
  namedModel,
  ...found
}: FoundAnswer): RoundAnswer {
  const isComplete = stopReason === 'complete';
  return {
    ...found,
    stopReason: isComplete && toolCalls.length > 0 ? 'tools' : stopReason,
    toolCalls: isComplete ? toolCalls : markHalfCall(toolCalls),
    thoughts: thoughts ?? [],
    usage: usage ?? NO_TOKENS,
    model: findAnswerer(model, namedModel),
  };
}

/** Half the arguments may pass for all of them: libraries close them to valid JSON, and none at all are valid too. */
function markHalfCall(calls: ProposedToolCall[]): ProposedToolCall[] {
  const last = calls.at(-1);
  return last ? [...calls.slice(0, -1), { ...last, argsError: last.argsError ?? CUT_SHORT }] : calls;
}
