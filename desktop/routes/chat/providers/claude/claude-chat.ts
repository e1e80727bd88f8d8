import type {
  ContentBlock,
  Message,
  MessageCreateParamsNonStreaming,
  OutputConfig,
  ThinkingConfigParam,
  ToolResultBlockParam,
  ToolUseBlock,
} from '@anthropic-ai/sdk/resources/messages';
import type { JsonRecord } from '../../../../../src/shared/records.js';
import {
  needsExplicitThinkingDisabled,
  resolveAnthropicCallWithFallback,
  supportsAdaptiveThinking,
  supportsEffortParam,
} from '../../../../utils/chat/anthropic-helpers.js';
import { joinSystemTexts, withoutSystemMessages } from '../../../../utils/chat/chat-messages.js';
import { NO_TEXT_NOTICE } from '../../../../utils/chat/no-text-notice.js';
import { convertToolsToAnthropic } from '../../../../utils/chat/tool-converters.js';
import { redactPIIMessages } from '../../../../utils/redaction/redact-pii.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createDirectChatRoute, type DirectRequest, readMaxTokens, toTextTurn } from '../direct-chat.js';
import { guardArguments, runTool } from '../request-tools.js';
import { findArgsError, joinTextBlocks, toPastAnswer, toToolResult } from './claude-messages.js';

type Body = MessageCreateParamsNonStreaming;

const MAX_OUTPUT_TOKENS = 16_384;
const MAX_OUTPUT_TOKENS_WITH_THINKING = 64_000;

/** Above it the client library refuses to wait for an answer in one piece. */
const NONSTREAMING_SAFE_MAX_TOKENS = 21_000;

const EFFORTS = ['low', 'medium', 'high', 'xhigh', 'max'];

/** At most one batch of tools, and one more call to make an answer of what they gave. */
export function createClaudeChatRoute(chat: ChatToolkit) {
  return createDirectChatRoute(chat, 'anthropic', (request) => answer(chat, request));
}

async function answer(chat: ChatToolkit, request: DirectRequest): Promise<void> {
  const call = resolveAnthropicCallWithFallback(request.model);
  const { apiModel: model, contextVariant, requestOptions, fallbacks } = call;
  const client = await chat.providers.anthropic();
  const tools = convertToolsToAnthropic(request.tools);
  // Masked here whatever the settings say; only the system text follows them.
  const messages = redactPIIMessages(withoutSystemMessages(request.messages)) as Body['messages'];
  const base = {
    model,
    system: joinSystemTexts(request.redact(request.messages)),
    ...(tools.length > 0 && { tools }),
  };

  async function ask(body: Body): Promise<Message> {
    const response = isStreamed(body)
      ? await client.messages.stream(body, requestOptions).finalMessage()
      : await client.messages.create(body, requestOptions);
    chat.recordUsageSafe({ ...request.account, provider: 'anthropic', model, contextVariant, response });
    return response;
  }

  const body: Body = {
    ...base,
    messages,
    ...(fallbacks && { fallbacks }),
    ...chooseGeneration(model, request.generation),
  };
  chat.captureInspection({
    provider: 'anthropic',
    model: request.model,
    route: '/claude-chat',
    streaming: isStreamed(body),
    tools,
    messages,
    toolMode: request.toolMode,
    rawBody: body,
  });
  const first = await ask(body);
  const { content } = first;

  const text = joinTextBlocks(content, '\n');
  if (text) request.turns.push(toTextTurn(text));
  if (request.toolMode === 'none') {
    if (!text) request.turns.push(toTextTurn(NO_TEXT_NOTICE));
    return;
  }
  const uses = content.filter(isUsable).slice(0, request.maxToolCalls);
  if (uses.length === 0) return;
  try {
    const results = await runTools(request, first, uses);
    const { content: followUp } = await ask({
      ...base,
      max_tokens: MAX_OUTPUT_TOKENS,
      messages: [
        ...messages,
        { role: 'assistant', content: toPastAnswer(content, results) },
        { role: 'user', content: results },
      ],
    });
    const closing = joinTextBlocks(followUp, '\n') || describeEnd(request, results.length, followUp);
    if (closing) request.turns.push(toTextTurn(closing));
  } catch {
    // What the tools did stands, so the caller has to hear of it.
    chat.debugLog('[claude-chat] no answer after the tools');
  }
}

function isStreamed({ max_tokens }: Body): boolean {
  return max_tokens > NONSTREAMING_SAFE_MAX_TOKENS;
}

/** What the caller wants of the first answer, as far as the model can do it. */
function chooseGeneration(model: string, generation: JsonRecord) {
  const { adaptiveThinking, effort } = generation;
  const thinking: ThinkingConfigParam | undefined =
    adaptiveThinking === true && supportsAdaptiveThinking(model)
      ? { type: 'adaptive' }
      : needsExplicitThinkingDisabled(model)
        ? { type: 'disabled' }
        : undefined;
  const takesEffort = EFFORTS.includes(String(effort)) && supportsEffortParam(model);
  return {
    max_tokens: readMaxTokens(generation, {
      fallback: MAX_OUTPUT_TOKENS,
      max: supportsAdaptiveThinking(model) ? MAX_OUTPUT_TOKENS_WITH_THINKING : MAX_OUTPUT_TOKENS,
    }),
    ...(thinking && { thinking }),
    ...(takesEffort && { output_config: { effort: effort as OutputConfig['effort'] } }),
  };
}

/** Models sometimes call the word "tool" itself. */
function isUsable(block: ContentBlock): block is ToolUseBlock {
  return block.type === 'tool_use' && Boolean(block.name) && block.name !== 'tool';
}

async function runTools(
  request: DirectRequest,
  response: Message,
  uses: ToolUseBlock[],
): Promise<ToolResultBlockParam[]> {
  const results: ToolResultBlockParam[] = [];
  for (const use of uses) {
    const { id, name, input } = use;
    const args = (input ?? {}) as JsonRecord;
    const executeTool = guardArguments(request.executeTool, findArgsError(response, use));
    const outcome = await runTool(executeTool, name, args);
    const { result, status } = outcome;
    const timestamp = new Date().toISOString();
    request.turns.push({ type: 'toolCall', name, arguments: args, result, status, timestamp });
    results.push(toToolResult(id, outcome));
  }
  return results;
}

/** Stands for a text that the model did not write. Empty when it wanted more tools, which it does not get. */
function describeEnd({ maxToolCalls }: DirectRequest, ran: number, followUp: ContentBlock[]): string {
  const isAtLimit = ran >= maxToolCalls;
  if (!isAtLimit && followUp.some(({ type }) => type === 'tool_use')) return '';
  const limit = isAtLimit ? ` (max tool calls reached: ${maxToolCalls})` : '';
  return `(${ran} tool(s) executed successfully${limit})`;
}
