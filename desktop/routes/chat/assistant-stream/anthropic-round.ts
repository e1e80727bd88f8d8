/*
 * Makes one call to Anthropic for a round of the assistant stream and brings the reply into the
 * form shared by the providers. The model id is resolved first, which also yields the request
 * options and any fallbacks. The text and the tool calls are then picked from the same list of
 * content blocks.
 */
import type { MessageCreateParamsNonStreaming } from '@anthropic-ai/sdk/resources/messages';
import type { JsonRecord } from '../../../../src/shared/records.js';
import { toCachedSystem, toCachedTools } from '../../../utils/chat/anthropic-cache.js';
import { resolveAnthropicCallWithFallback } from '../../../utils/chat/anthropic-helpers.js';
import { explainClaudeSilence } from '../../../utils/chat/silent-answers.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { findArgsError, joinTextBlocks } from '../providers/claude/claude-messages.js';
import { type CloudRound, MAX_OUTPUT_TOKENS, type ProviderAnswer } from './provider-round.js';

export async function askAnthropic(chat: ChatToolkit, round: CloudRound): Promise<ProviderAnswer> {
  const call = resolveAnthropicCallWithFallback(round.model);
  const { apiModel: model, requestOptions, contextVariant, fallbacks } = call;
  const tools = toCachedTools(round.tools);
  const client = await chat.providers.anthropic();
  // Tools and fallbacks are left out of the request altogether when there are none.
  const response = await client.messages.create(
    {
      model,
      max_tokens: MAX_OUTPUT_TOKENS,
      system: toCachedSystem(round.system),
      // Their parts have the provider's own form already.
      messages: round.messages as MessageCreateParamsNonStreaming['messages'],
      ...(tools.length > 0 && { tools }),
      ...(fallbacks && { fallbacks }),
    },
    requestOptions,
  );
  const { content } = response;
  // Blocks other than text and tool use are in neither field, but the whole response goes along.
  // The model named here is the one that was asked, even if a fallback has answered. Each tool
  // call keeps the provider's id, because Anthropic matches a tool's result to its call by it.
  return {
    text: joinTextBlocks(content, '\n'),
    toolCalls: content.flatMap((block) =>
      block.type === 'tool_use'
        ? [
            {
              name: block.name,
              arguments: block.input as JsonRecord,
              argsError: findArgsError(response, block),
              providerToolId: block.id,
            },
          ]
        : [],
    ),
    model,
    response,
    contextVariant,
    notice: explainClaudeSilence(response),
  };
}
