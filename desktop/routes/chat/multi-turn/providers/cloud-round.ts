/*
 * Asks a cloud provider for one round and turns its answer into the common result. The call is
 * retried as a whole, its usage is booked, and only then is the answer judged: an ending that
 * needs explaining becomes a failure, anything else becomes content with at most one tool call.
 */
import { parseModelJson } from '#desktop/utils/models/model-output/parse-model-json.js';
import { MAX_ANSWER_TOKENS } from '#desktop/utils/models/model-rounds/output-limit.js';
import { explainEnding, isTextCut } from '#desktop/utils/models/model-rounds/read-answer.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { placeSystemText } from '../../lumora-round.js';
import type { ChatRound, ChatRoundResult } from './chat-round.js';

/**
 * Waits out a provider's rate limits, and books the call that succeeds under the model that was really asked. Sends the
 * texts as they are: what shall be masked has been.
 */
export async function askCloudModel(
  chat: ChatToolkit,
  provider: CloudProvider,
  round: ChatRound,
): Promise<ChatRoundResult> {
  const { model, tools, json, account } = round;
  const answer = await chat.retryApiCallWithLogging(() =>
    chat.providers.playRound(provider, {
      ...placeSystemText(provider, round),
      model,
      tools,
      toolChoice: round.mayCallTools ? undefined : 'none',
      json,
      account,
      maxTokens: MAX_ANSWER_TOKENS,
    }),
  );
  const { texts, toolCalls, usage, contextVariant } = answer;
  // Booked before the ending is looked at, so that a call which brought no usable answer still
  // appears in the usage.
  chat.recordUsageSafe({ ...account, provider, model: answer.model, contextVariant, usage });

  const notice = explainEnding(answer);
  if (notice) return { content: notice, failed: true };
  const truncated = isTextCut(answer);
  const content = texts.join('\n');
  // Text that cannot be parsed is only logged and still returned, so callers cannot rely on
  // content being valid JSON.
  if (json && parseModelJson(content) === undefined) chat.debugLog('[chat] JSON asked for, text given');
  const answeredBy = findAnswerer(model, answer.model);
  // Further tool calls are dropped, and without any the field is undefined.
  return { content, answeredBy, toolCall: toolCalls[0], truncated };
}
