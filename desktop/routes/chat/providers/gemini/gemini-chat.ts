import { readState } from '#desktop/utils/models/model-rounds/conversation.js';
import type {
  RoundAnswer,
  RoundMessage,
  RoundRequest,
} from '#desktop/utils/models/model-rounds/model-round.js';
import { joinTexts } from '#desktop/utils/models/model-rounds/read-answer.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import {
  askModel,
  createDirectChatRoute,
  type DirectRequest,
  readMaxTokens,
  toTextTurn,
} from '../direct-chat.js';
import { countRunTools, playToolRounds } from '../tool-rounds.js';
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
  const maxTokens = readMaxTokens(request.generation, limits);
  const first = await ask(chat, request, { messages, maxTokens });
  const text = joinTexts(first, '\n');
  const hasCalls = request.toolMode !== 'none' && first.toolCalls.length > 0;
  // It has been read, though the whole answer does without it.
  if (hasCalls && request.reader && text) request.turns.push(toTextTurn(text));
  const closing = hasCalls ? await answerWithTools(chat, request, messages, first) : text;
  request.turns.push(toTextTurn(closing));
}

/** Rejects an answer that holds nothing to read, such as one to a blocked prompt. */
async function ask(
  chat: ChatToolkit,
  request: DirectRequest,
  round: Pick<RoundRequest, 'messages' | 'maxTokens' | 'toolChoice'>,
): Promise<RoundAnswer> {
  const answer = await askModel(chat, request, round);
  const { content } = readState(answer, 'google');
  if (!content) throw new Error('Invalid Gemini response: missing candidates or content');
  if (!Array.isArray(content.parts))
    throw new Error('Invalid Gemini response: missing or invalid parts array');
  return answer;
}

/** Gives the text that closes the turn: the model's, or one that stands for it. */
async function answerWithTools(
  chat: ChatToolkit,
  request: DirectRequest,
  messages: RoundMessage[],
  first: RoundAnswer,
): Promise<string> {
  const maxToolCalls = Math.min(request.maxToolCalls, MAX_TOOL_CALLS);
  let text = '';
  const end = await playToolRounds(request, messages, {
    opening: { answer: first, calls: first.toolCalls.slice(0, 1) },
    limits: { toolCalls: maxToolCalls },
    async askModel(mayCallTools) {
      const toolChoice = mayCallTools ? undefined : 'none';
      const answer = await ask(chat, request, { messages, toolChoice, maxTokens: MAX_FOLLOW_UP_TOKENS });
      text = joinTexts(answer, '\n');
      return { answer, calls: text ? [] : answer.toolCalls.slice(0, 1) };
    },
  });
  if (end === 'out-of-tool-calls') {
    return `(Reached maximum of ${maxToolCalls} tool calls per roundtable turn)`;
  }
  if (end === 'failed') {
    return `(${countRunTools(request)} tool(s) executed successfully, but follow-up response was invalid)`;
  }
  return text || `(${countRunTools(request)} tool(s) executed successfully)`;
}
