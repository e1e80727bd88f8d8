import type { Message } from '@anthropic-ai/sdk/resources/messages';
import type { GenerateContentResponse } from '@google/genai';
import type { OpenAICompletion } from './openai-messages.js';

// What a user is told where a model gave no answer, and the provider says why. Without it the turn would end as if it
// had been answered. Undefined for all other answers.

const OUT_OF_TOKENS =
  '⚠️ The model used up its output limit before it came to an answer. Options: ask for less at a time, or switch models for this turn.';

export function explainClaudeSilence({ stop_reason, stop_details }: Message): string | undefined {
  return stop_reason === 'refusal' ? describeRefusal(stop_details?.category) : undefined;
}

/** Also for xAI. Thoughts count towards the output limit, which a hard question can use up with them alone. */
export function explainOpenAISilence({ choices: [choice] }: OpenAICompletion): string | undefined {
  if (!choice) return undefined;
  const { content, refusal, tool_calls, function_call } = choice.message;
  if (content?.trim() || tool_calls?.length || function_call) return undefined;
  return refusal || (choice.finish_reason === 'length' ? OUT_OF_TOKENS : undefined);
}

export function explainGeminiSilence(response: GenerateContentResponse): string | undefined {
  const { promptFeedback, candidates: [candidate] = [] } = response;
  if (promptFeedback?.blockReason) return describeRefusal(promptFeedback.blockReason.toLowerCase());
  const isSilent = !candidate?.content?.parts?.some(({ thought }) => !thought);
  return String(candidate?.finishReason) === 'MAX_TOKENS' && isSilent ? OUT_OF_TOKENS : undefined;
}

function describeRefusal(category: string | null | undefined): string {
  return `⚠️ The model declined to answer this request (safety classifier, category: ${category ?? 'unspecified'}). On code-heavy contexts this can be a false positive. Options: rephrase the last message, trim attached context, or switch models for this turn.`;
}
