import type { ProcessedTurn } from '../../../../../src/shared/chat-reply.js';
import { cutText } from '../../../../../src/shared/cut-text.js';
import { NO_TEXT_NOTICE } from '../../../../utils/chat/no-text-notice.js';
import type { OpenAIMessage } from '../../../../utils/chat/openai-messages.js';
import { convertToolsToOpenAI } from '../../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createDirectChatRoute, type DirectRequest, readMaxTokens, toTextTurn } from '../direct-chat.js';
import { PROVIDER_ROUTES } from '../provider-routes.js';
import { guardArguments, runTool } from '../request-tools.js';
import {
  type OpenAIAnswer,
  type OpenAIToolCall,
  readOpenAIAnswer,
  toOpenAIMessages,
  toToolMessages,
} from './openai-messages.js';

const MAX_OUTPUT_TOKENS = 8000;
const MAX_REQUESTED_TOKENS = 32_768;

/** Batches of tools after the first. */
const MAX_ROUNDS = 3;

const SUMMARY_LENGTH = 5;
const ARGUMENTS_EXCERPT_LENGTH = 200;

type ToolCallTurn = Extract<ProcessedTurn, { toolName: string }>;

export function createOpenAIChatRoute(chat: ChatToolkit, provider: 'openai' | 'xai') {
  return createDirectChatRoute(chat, provider, (request) => answer(chat, provider, request));
}

async function answer(chat: ChatToolkit, provider: 'openai' | 'xai', request: DirectRequest): Promise<void> {
  const { model, toolMode, turns } = request;
  const client = await chat.providers[provider]();
  const tools = convertToolsToOpenAI(request.tools);
  const messages = toOpenAIMessages(request.redact(request.messages));

  const toBody = (conversation: OpenAIMessage[], maxTokens = MAX_OUTPUT_TOKENS) => ({
    model,
    max_completion_tokens: maxTokens,
    messages: conversation,
    tools,
  });
  async function ask(body: ReturnType<typeof toBody>): Promise<OpenAIAnswer> {
    const response = await chat.callOpenAIAdapted(client, body);
    chat.recordUsageSafe({ ...request.account, provider, model, response });
    return readOpenAIAnswer(response);
  }

  const limits = { fallback: MAX_OUTPUT_TOKENS, max: MAX_REQUESTED_TOKENS };
  const body = toBody(messages, readMaxTokens(request.generation, limits));
  const { path: route } = PROVIDER_ROUTES[provider];
  chat.captureInspection({ provider, model, route, tools, messages, toolMode, rawBody: body });
  const first = await ask(body);
  if (toolMode === 'none' || first.toolCalls.length === 0) {
    turns.push(toTextTurn(first.text));
    if (toolMode === 'none' && !first.text) turns.push(toTextTurn(NO_TEXT_NOTICE));
    return;
  }

  try {
    const closing = await playToolRounds(request, first, messages, (conversation) =>
      ask(toBody(conversation)),
    );
    turns.push(toTextTurn(closing));
  } catch {
    // What the tools did stands, so the caller has to hear of it.
    chat.debugLog(`[${route.slice(1)}] no answer after the tools`);
    if (first.text) turns.push(toTextTurn(first.text));
  }
}

/** Gives the text that closes the turn: the model's, or one that stands for it. */
async function playToolRounds(
  request: DirectRequest,
  first: OpenAIAnswer,
  messages: OpenAIMessage[],
  ask: (conversation: OpenAIMessage[]) => Promise<OpenAIAnswer>,
): Promise<string> {
  const { maxToolCalls } = request;
  let conversation = messages;
  let reply = first;
  let callsLeft = maxToolCalls;
  for (let round = 0; ; round++) {
    const calls = reply.toolCalls.slice(0, callsLeft);
    callsLeft -= calls.length;
    const results = await runTools(request, calls);
    if (callsLeft === 0) return `(Reached maximum of ${maxToolCalls} tool calls per roundtable turn)`;
    if (round === MAX_ROUNDS) return `${summarizeCalls(request, describeCall)} (max rounds reached)`;

    conversation = [...conversation, reply.message, ...results];
    reply = await ask(conversation);
    if (reply.text) return reply.text;
    if (reply.toolCalls.length === 0) return summarizeCalls(request, describeCallWithArguments);
  }
}

async function runTools(request: DirectRequest, calls: OpenAIToolCall[]): Promise<OpenAIMessage[]> {
  const finished: Parameters<typeof toToolMessages>[0] = [];
  for (const call of calls) {
    const { name: toolName, args: toolArgs, argsError } = call;
    const outcome = await runTool(guardArguments(request.executeTool, argsError), toolName, toolArgs);
    const { result: toolResult, status } = outcome;
    request.turns.push({ type: 'toolCall', toolName, toolArgs, toolResult, status });
    finished.push({ call, outcome });
  }
  return toToolMessages(finished);
}

function summarizeCalls({ turns }: DirectRequest, describe: (call: ToolCallTurn) => string): string {
  const calls = turns.filter((turn): turn is ToolCallTurn => 'toolName' in turn);
  return calls.slice(-SUMMARY_LENGTH).map(describe).join(' | ');
}

function describeCall({ toolName, status }: ToolCallTurn): string {
  return `${toolName} status=${status}`;
}

function describeCallWithArguments({ toolName, toolArgs, status }: ToolCallTurn): string {
  return `${toolName} args=${cutText(JSON.stringify(toolArgs), ARGUMENTS_EXCERPT_LENGTH)} status=${status}`;
}
