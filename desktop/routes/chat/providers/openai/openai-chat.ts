import { NO_TEXT_NOTICE } from '#desktop/utils/models/chat/no-text-notice.js';
import type { RoundAnswer, RoundMessage } from '#desktop/utils/models/model-rounds/model-round.js';
import { joinTexts } from '#desktop/utils/models/model-rounds/read-answer.js';
import type { ProcessedTurn } from '#shared/chat/chat-reply.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import {
  askModel,
  createDirectChatRoute,
  type DirectRequest,
  readMaxTokens,
  toTextTurn,
} from '../direct-chat.js';
import { PROVIDER_ROUTES } from '../provider-routes.js';
import { playToolRounds } from '../tool-rounds.js';
import { toReadableMessages } from './openai-messages.js';

const MAX_OUTPUT_TOKENS = 8000;
const MAX_REQUESTED_TOKENS = 32_768;

/** Batches of tools after the first. */
const MAX_ROUNDS = 3;

const SUMMARY_LENGTH = 5;
const ARGUMENTS_EXCERPT_LENGTH = 200;

type ToolCallTurn = Extract<ProcessedTurn, { toolName: string }>;

export function createOpenAIChatRoute(chat: ChatToolkit, provider: CloudProvider) {
  return createDirectChatRoute(chat, provider, (request) => answer(chat, request));
}

async function answer(chat: ChatToolkit, request: DirectRequest): Promise<void> {
  const { toolMode, turns, reader } = request;
  const messages: RoundMessage[] = toReadableMessages(request.messages);
  const limits = { fallback: MAX_OUTPUT_TOKENS, max: MAX_REQUESTED_TOKENS };
  const first = await askModel(chat, request, {
    messages,
    maxTokens: readMaxTokens(request.generation, limits),
  });
  const text = joinTexts(first, '\n\n');
  if (toolMode === 'none' || first.toolCalls.length === 0) {
    turns.push(toTextTurn(text));
    if (toolMode === 'none' && !text) turns.push(toTextTurn(NO_TEXT_NOTICE));
    return;
  }

  // It has been read, though the whole answer does without it.
  if (reader && text) turns.push(toTextTurn(text));
  const closing = (await answerWithTools(chat, request, messages, first)) ?? text;
  if (closing) turns.push(toTextTurn(closing));
}

/** Gives the text that closes the turn: the model's, or one that stands for it. Null where the model has failed. */
async function answerWithTools(
  chat: ChatToolkit,
  request: DirectRequest,
  messages: RoundMessage[],
  first: RoundAnswer,
): Promise<string | null> {
  const { provider, maxToolCalls } = request;
  let text = '';
  const end = await playToolRounds(request, messages, {
    opening: { answer: first, calls: first.toolCalls },
    limits: { steps: 1 + MAX_ROUNDS, toolCalls: maxToolCalls },
    async askModel(mayCallTools) {
      const toolChoice = mayCallTools ? undefined : 'none';
      const answer = await askModel(chat, request, { messages, toolChoice, maxTokens: MAX_OUTPUT_TOKENS });
      text = joinTexts(answer, '\n\n');
      return { answer, calls: text ? [] : answer.toolCalls };
    },
  });
  if (end === 'failed') {
    chat.debugLog(`[${PROVIDER_ROUTES[provider].path.slice(1)}] no answer after the tools`);
    return null;
  }
  if (end === 'out-of-tool-calls') {
    return `(Reached maximum of ${maxToolCalls} tool calls per roundtable turn)`;
  }
  if (end === 'out-of-steps') return `${summarizeCalls(request, describeCall)} (max rounds reached)`;
  return text || summarizeCalls(request, describeCallWithArguments);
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
