import type {
  ContentBlockParam,
  ImageBlockParam,
  MessageCreateParamsNonStreaming,
  MessageParam,
  TextBlockParam,
  ThinkingConfigParam,
  Tool,
  ToolChoice,
  ToolResultBlockParam,
} from '@anthropic-ai/sdk/resources/messages';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import {
  needsExplicitThinkingDisabled,
  supportsAdaptiveThinking,
  supportsEffortParam,
  supportsForcedToolUse,
} from '../chat/anthropic-helpers.js';
import { contentToText } from '../chat/chat-messages.js';
import { convertToolsToAnthropic, withSendableName } from '../chat/tool-converters.js';
import { readState } from './conversation.js';
import type { PlayedRound, RoundMessage, RoundRequest, SystemPart, ToolResult } from './model-round.js';

/** An hour and not the usual five minutes: people come back to a conversation after a pause. */
const CACHE_MARK = { type: 'ephemeral', ttl: '1h' } as const;

const JSON_TOOL = 'respond_with_json';

const JSON_TOOL_DESCRIPTION =
  'Return your JSON response by calling this tool. The tool input IS the response payload — return ONLY the JSON, no prose, no preamble. Populate every required field with substantive content; do NOT return empty strings, empty arrays, or null for required fields. Use the exact JSON shape described in the schema and in the user message.';

export function toAnthropicBody(request: RoundRequest, model: string): MessageCreateParamsNonStreaming {
  const { system, json, maxTokens, effort } = request;
  const tools = json ? [toJsonTool(json.schema)] : toTools(request);
  const toolChoice = tools.length > 0 ? chooseTool(request, model) : undefined;
  const isForced = toolChoice?.type === 'any' || toolChoice?.type === 'tool';
  const thinking = chooseThinking(request, model, isForced);
  return {
    model,
    max_tokens: maxTokens,
    ...(system && { system: typeof system === 'string' ? system : toSystemBlocks(system) }),
    messages: markKnown(request).flatMap(toMessages),
    ...(tools.length > 0 && { tools }),
    ...(toolChoice && { tool_choice: toolChoice }),
    ...(thinking && { thinking }),
    ...(effort && supportsEffortParam(model) && { output_config: { effort } }),
    ...(isEndKnown(request) && { cache_control: CACHE_MARK }),
  };
}

function toSystemBlocks(parts: SystemPart[]): TextBlockParam[] {
  return parts
    .filter(({ text }) => text.trim())
    .map(({ text, isLasting }) => ({ type: 'text', text, ...(isLasting && { cache_control: CACHE_MARK }) }));
}

function isLasting(system: RoundRequest['system']): boolean {
  return Array.isArray(system) && system.some(({ isLasting }) => isLasting);
}

/** Later turns know all before the passing message. The provider keeps only what a mark has covered. */
function markKnown({ messages, passingMessage = 0, isConversationLasting }: RoundRequest): RoundMessage[] {
  const known = isConversationLasting && messages[passingMessage - 1];
  if (!known || 'answer' in known) return messages;
  const { role, content } = known;
  const parts: unknown[] = Array.isArray(content) ? content : [{ type: 'text', text: content }];
  const last = parts.at(-1);
  // The provider refuses a mark on a blank text.
  if (!isRecord(last) || (last.type === 'text' && !textOf(last.text).trim())) return messages;
  const marked = { role, content: parts.with(-1, { ...last, cache_control: CACHE_MARK }) };
  return messages.with(passingMessage - 1, marked);
}

/** What passes with its message is worth keeping only for the rounds of the same turn, once there are several. */
function isEndKnown({ messages, passingMessage, isConversationLasting }: RoundRequest): boolean {
  return isConversationLasting === true && passingMessage !== messages.length - 1;
}

function toTools({ tools = [], system }: RoundRequest): Tool[] {
  const converted = convertToolsToAnthropic(tools);
  if (!isLasting(system)) return converted;
  // In an order of their own: servers answer in any order, and the cache is lost with the first changed byte.
  const sorted = converted.toSorted((a, b) => a.name.localeCompare(b.name));
  // The mark on the last tool covers the whole list.
  return sorted.map((tool, index) =>
    index === sorted.length - 1 ? { ...tool, cache_control: CACHE_MARK } : tool,
  );
}

function toJsonTool(schema: JsonRecord = { type: 'object', additionalProperties: true }): Tool {
  return {
    name: JSON_TOOL,
    description: JSON_TOOL_DESCRIPTION,
    input_schema: schema as Tool.InputSchema,
  };
}

/** Where no call can be forced, the prompt and the tool's description have to be enough. */
function chooseTool({ json, toolChoice }: RoundRequest, model: string): ToolChoice | undefined {
  const canForce = supportsForcedToolUse(model);
  if (json) return canForce ? { type: 'tool', name: JSON_TOOL } : undefined;
  if (toolChoice === 'any' && !canForce) return { type: 'auto' };
  return toolChoice && { type: toolChoice };
}

/** A forced call is taken only from a request without thinking. */
function chooseThinking(
  { thinking }: RoundRequest,
  model: string,
  isForced: boolean,
): ThinkingConfigParam | undefined {
  if (thinking && !isForced && supportsAdaptiveThinking(model)) {
    return { type: 'adaptive', ...(thinking === 'shown' && { display: 'summarized' }) };
  }
  return needsExplicitThinkingDisabled(model) ? { type: 'disabled' } : undefined;
}

function toMessages(message: RoundMessage): MessageParam[] {
  // The parts of messages have this provider's form in the whole system.
  if (!('answer' in message)) return [message as MessageParam];
  const { answer, results, remarks } = message;
  const answered = new Set(results.map(({ call }) => call.id));
  // The provider refuses blank texts, and calls without a result.
  const said = readState(answer, 'anthropic')
    .content.filter((block) => {
      if (block.type === 'text') return block.text.trim() !== '';
      return block.type !== 'tool_use' || answered.has(block.id);
    })
    .map((block) => (block.type === 'tool_use' ? withSendableName(block) : block));
  const told = [...results.map(toResultBlock), ...toBlocks(remarks)];
  const played: MessageParam[] = [
    { role: 'assistant', content: said },
    { role: 'user', content: told },
  ];
  return played.filter(({ content }) => content.length > 0);
}

function toResultBlock({ call, result, images = [], isError }: ToolResult): ToolResultBlockParam {
  const text = contentToText(result);
  return {
    type: 'tool_result',
    tool_use_id: call.id ?? '',
    content: images.length > 0 ? [{ type: 'text', text }, ...(images as ImageBlockParam[])] : text,
    ...(isError && { is_error: true }),
  };
}

function toBlocks(remarks: PlayedRound['remarks']): ContentBlockParam[] {
  // Like those of messages, they have this provider's form.
  if (Array.isArray(remarks)) return remarks as ContentBlockParam[];
  return typeof remarks === 'string' && remarks.trim() ? [{ type: 'text', text: remarks }] : [];
}
