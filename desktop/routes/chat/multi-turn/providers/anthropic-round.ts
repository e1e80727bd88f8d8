/*
 * Asks Claude for one answer in a single piece and reduces its content blocks to a round's result.
 * A tool_use block becomes a proposed call in an ordinary round, but in a JSON round its input is
 * the answer itself. Without such a block, the text is the result, together with an explanation in
 * case Claude stayed silent.
 */
import type { MessageCreateParamsNonStreaming } from '@anthropic-ai/sdk/resources/messages';
import type { JsonRecord } from '../../../../../src/shared/records.js';
import {
  needsExplicitThinkingDisabled,
  resolveAnthropicCall,
} from '../../../../utils/chat/anthropic-helpers.js';
import { explainClaudeSilence } from '../../../../utils/chat/silent-answers.js';
import { convertToolsToAnthropic } from '../../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { findArgsError } from '../../providers/claude/claude-messages.js';
import {
  type ChatRound,
  type ChatRoundResult,
  callProvider,
  MAX_OUTPUT_TOKENS,
  toSpoken,
} from './chat-round.js';
import { JSON_FORMS } from './json-forms.js';

/** Sends the messages as they are: what shall be redacted has been. */
export async function askAnthropic(chat: ChatToolkit, round: ChatRound): Promise<ChatRoundResult> {
  const { system, messages, json } = round;
  // From here on the resolved name counts, not round.model: the request, the check on thinking and
  // callProvider all get the same one.
  const { apiModel: model, requestOptions, contextVariant } = resolveAnthropicCall(round.model);
  const tools = convertToolsToAnthropic(round.tools);
  const client = await chat.providers.anthropic();
  const response = await callProvider(chat, round, { provider: 'anthropic', model, contextVariant }, () =>
    client.messages.create(
      {
        model,
        max_tokens: MAX_OUTPUT_TOKENS,
        system,
        // Their parts have the provider's own form already.
        messages: messages as MessageCreateParamsNonStreaming['messages'],
        // Left to themselves these models think, which no forced tool call goes together with.
        ...(needsExplicitThinkingDisabled(model) && { thinking: { type: 'disabled' } }),
        ...(json ? JSON_FORMS.anthropic(json.schema, model) : tools.length > 0 && { tools }),
      },
      requestOptions,
    ),
  );

  const { content } = response;
  // Only the first block of each kind is used. A text "Let me look" followed by calls of fs-list
  // and search_files yields that text and the fs-list call.
  const text = content.find((block) => block.type === 'text')?.text ?? '';
  const call = content.find((block) => block.type === 'tool_use');
  if (!call) {
    if (json) chat.debugLog('[chat] JSON asked for, text given');
    return toSpoken(text, explainClaudeSilence(response));
  }
  if (!json) {
    // Faulty arguments do not end the round here; the error travels with the call to whoever
    // handles it.
    const argsError = findArgsError(response, call);
    return { content: text, toolCall: { name: call.name, arguments: call.input as JsonRecord, argsError } };
  }
  // Nobody could tell from the JSON that its end is missing.
  if (response.stop_reason === 'max_tokens') throw new Error('The answer was too long and broke off');
  // The input is an object already, while content has to be text: an input with a set to 1 becomes
  // {"a":1}.
  return { content: JSON.stringify(call.input) };
}
