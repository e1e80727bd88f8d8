import { readState } from '../../../../utils/models/model-rounds/conversation.js';
import type {
  RoundAnswer,
  RoundMessage,
  RoundToolCall,
} from '../../../../utils/models/model-rounds/model-round.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import {
  askModel,
  createDirectChatRoute,
  type DirectRequest,
  readMaxTokens,
  toTextTurn,
} from '../direct-chat.js';
import { guardArguments, runTool } from '../request-tools.js';
import { toReadableMessages } from './gemini-messages.js';

const MAX_OUTPUT_TOKENS = 16_384;
const MAX_REQUESTED_TOKENS = 32_768;
const MAX_FOLLOW_UP_TOKENS = 8000;

/** A model that never stops calling tools would cost the user's money without end. */
const MAX_TOOL_CALLS = 25;

/** One tool in each round, until the model answers without one. */
export function createGeminiChatRoute(chat: ChatToolkit) {
  return createDirectChatRoute(chat, 'google', (request) => answer(chat, request));
}

async function answer(chat: ChatToolkit, request: DirectRequest): Promise<void> {
  const messages: RoundMessage[] = toReadableMessages(request);
  const limits = { fallback: MAX_OUTPUT_TOKENS, max: MAX_REQUESTED_TOKENS };
  const first = await ask(chat, request, messages, readMaxTokens(request.generation, limits));
  const closing =
    request.toolMode === 'none' || first.toolCalls.length === 0
      ? findText(first)
      : await playToolRounds(chat, request, messages, first);
  request.turns.push(toTextTurn(closing));
}

/** Rejects an answer that holds nothing to read, such as one to a blocked prompt. */
async function ask(
  chat: ChatToolkit,
  request: DirectRequest,
  messages: RoundMessage[],
  maxTokens: number,
): Promise<RoundAnswer> {
  const answer = await askModel(chat, request, { messages, maxTokens });
  const { content } = readState(answer, 'google');
  if (!content) throw new Error('Invalid Gemini response: missing candidates or content');
  if (!Array.isArray(content.parts))
    throw new Error('Invalid Gemini response: missing or invalid parts array');
  return answer;
}

/** Gives the text that closes the turn: the model's, or one that stands for it. */
async function playToolRounds(
  chat: ChatToolkit,
  request: DirectRequest,
  messages: RoundMessage[],
  first: RoundAnswer,
): Promise<string> {
  const maxToolCalls = Math.min(request.maxToolCalls, MAX_TOOL_CALLS);
  let answer = first;
  let ran = 0;
  for (let call = first.toolCalls[0]; call; call = answer.toolCalls[0]) {
    const result = await runCall(request, call);
    ran += 1;
    if (ran === maxToolCalls) return `(Reached maximum of ${maxToolCalls} tool calls per roundtable turn)`;
    messages.push({ answer, results: [result] });
    try {
      answer = await ask(chat, request, messages, MAX_FOLLOW_UP_TOKENS);
    } catch {
      // What the tools did stands, so the caller has to hear of it.
      return `(${ran} tool(s) executed successfully, but follow-up response was invalid)`;
    }
    const text = findText(answer);
    if (text) return text;
  }
  return `(${ran} tool(s) executed successfully)`;
}

async function runCall(request: DirectRequest, call: RoundToolCall) {
  const { name: toolName, arguments: toolArgs, argsError } = call;
  const outcome = await runTool(guardArguments(request.executeTool, argsError), toolName, toolArgs);
  const { result: toolResult, images, status } = outcome;
  request.turns.push({ type: 'toolCall', toolName, toolArgs, toolResult, status });
  return { call, result: toolResult, images };
}

/** The first text is the answer. */
function findText({ texts }: RoundAnswer): string {
  return texts.find((text) => text.trim()) ?? '';
}
