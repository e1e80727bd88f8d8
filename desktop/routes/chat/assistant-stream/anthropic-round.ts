import type { Message, MessageCreateParamsNonStreaming } from '@anthropic-ai/sdk/resources/messages';
import type { JsonRecord } from '../../../../src/shared/records.js';
import { resolveAnthropicCall } from '../../../utils/chat/anthropic-helpers.js';
import { convertToolsToAnthropic, type ToolDefinition } from '../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { type CloudRound, MAX_OUTPUT_TOKENS, type ProviderAnswer } from './provider-round.js';

/** An hour and not the usual five minutes: people come back to a conversation after a pause. */
const CACHE_MARK = { type: 'ephemeral', ttl: '1h' } as const;

/** Models with a strict safety classifier, whose declined requests another one may serve within the same call. */
const FALLBACK_MODEL_RE = /^claude-(fable|mythos)/;
const FALLBACK_BETA = 'server-side-fallback-2026-06-01';
const FALLBACK_MODEL = 'claude-opus-4-8';

export async function askAnthropic(chat: ChatToolkit, round: CloudRound): Promise<ProviderAnswer> {
  const { apiModel: model, requestOptions, contextVariant } = resolveAnthropicCall(round.model);
  const hasFallback = FALLBACK_MODEL_RE.test(model);
  const betas = [requestOptions?.headers['anthropic-beta'], hasFallback && FALLBACK_BETA].filter(Boolean);
  const tools = prepareTools(round.tools);
  const client = await chat.providers.anthropic();
  const response = await client.messages.create(
    {
      model,
      max_tokens: MAX_OUTPUT_TOKENS,
      system: [{ type: 'text', text: round.system, cache_control: CACHE_MARK }],
      // Their parts have the provider's own form already.
      messages: round.messages as MessageCreateParamsNonStreaming['messages'],
      ...(tools.length > 0 && { tools }),
      ...(hasFallback && { fallbacks: [{ model: FALLBACK_MODEL }] }),
    },
    betas.length > 0 ? { headers: { 'anthropic-beta': betas.join(',') } } : undefined,
  );
  const { content } = response;
  return {
    // A model that thinks in between may spread its answer over several blocks.
    text: content.flatMap((block) => (block.type === 'text' && block.text ? [block.text] : [])).join('\n'),
    toolCalls: content.flatMap((block) =>
      block.type === 'tool_use'
        ? [{ name: block.name, arguments: block.input as JsonRecord, providerToolId: block.id }]
        : [],
    ),
    model,
    response,
    contextVariant,
    notice: describeRefusal(response),
  };
}

/** In an order of their own, because servers answer in any order and the cache is lost with the first changed byte. */
function prepareTools(tools: ToolDefinition[]) {
  const sorted = convertToolsToAnthropic(tools).toSorted((a, b) => a.name.localeCompare(b.name));
  // The mark on the last tool covers the whole list.
  return sorted.map((tool, index) =>
    index === sorted.length - 1 ? { ...tool, cache_control: CACHE_MARK } : tool,
  );
}

function describeRefusal({ stop_reason: reason, stop_details: details }: Message): string | undefined {
  if (reason !== 'refusal') return undefined;
  const category = details?.category ?? 'unspecified';
  return `⚠️ The model declined to answer this request (safety classifier, category: ${category}). On code-heavy contexts this can be a false positive. Options: rephrase the last message, trim attached context, or switch models for this turn.`;
}
