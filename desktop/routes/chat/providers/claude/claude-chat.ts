/*
 * Answers a direct request to Claude with one model call, and a second one if the first led to
 * tools. Texts are pushed to request.turns as they arrive, so the opening text stands before
 * whatever the tools and the closing call add. The messages array is shared by round and
 * playToolRounds, so anything added to it there reaches the second call.
 */
import {
  resolveAnthropicCall,
  supportsAdaptiveThinking,
} from '#desktop/utils/models/chat/anthropic-helpers.js';
import { joinSystemTexts, withoutSystemMessages } from '#desktop/utils/models/chat/chat-messages.js';
import { NO_TEXT_NOTICE } from '#desktop/utils/models/chat/no-text-notice.js';
import type { Effort, RoundAnswer, RoundMessage } from '#desktop/utils/models/model-rounds/model-round.js';
import { MAX_ANSWER_TOKENS } from '#desktop/utils/models/model-rounds/output-limit.js';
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

const MAX_OUTPUT_TOKENS_WITH_THINKING = 64_000;

const EFFORTS: readonly Effort[] = ['low', 'medium', 'high', 'xhigh', 'max'];

/** At most one batch of tools, and one more call to make an answer of what they gave. */
export function createClaudeChatRoute(chat: ChatToolkit) {
  return createDirectChatRoute(chat, 'anthropic', (request) => answer(chat, request));
}

async function answer(chat: ChatToolkit, request: DirectRequest): Promise<void> {
  const messages: RoundMessage[] = withoutSystemMessages(request.messages);
  const round = {
    system: joinSystemTexts(request.messages),
    messages,
    ...chooseGeneration(request),
    mayFallBack: true,
  };
  const first = await askModel(chat, request, round);
  const text = joinTexts(first, '\n');
  if (text) request.turns.push(toTextTurn(text));
  // Without tools this is the end of the answer, so a missing text is replaced by a notice instead
  // of leaving the turn empty.
  if (request.toolMode === 'none') {
    if (!text) request.turns.push(toTextTurn(NO_TEXT_NOTICE));
    return;
  }
  // Models sometimes call the word "tool" itself.
  const calls = first.toolCalls.filter(({ name }) => name && name !== 'tool').slice(0, request.maxToolCalls);
  const end = await playToolRounds(request, messages, {
    opening: { answer: first, calls },
    limits: { steps: 2 },
    async askModel() {
      // The limit comes after the spread and so replaces the one that the caller chose for the
      // first call.
      const followUp = await askModel(chat, request, { ...round, maxTokens: MAX_ANSWER_TOKENS });
      const closing = joinTexts(followUp, '\n') || describeEnd(request, followUp);
      if (closing) request.turns.push(toTextTurn(closing));
      // Calls that the second answer asks for are not passed on, which keeps it to one batch.
      return { answer: followUp, calls: [] };
    },
  });
  if (end === 'failed') chat.debugLog('[claude-chat] no answer after the tools');
}

/** What the caller wants of the answer, within what the model can give. */
function chooseGeneration({ model, generation }: DirectRequest) {
  // The higher ceiling applies only to models with adaptive thinking. It is looked up by the API's
  // own model name, which may differ from the requested one.
  const hasRoom = supportsAdaptiveThinking(resolveAnthropicCall(model).apiModel);
  return {
    maxTokens: readMaxTokens(generation, {
      fallback: MAX_ANSWER_TOKENS,
      max: hasRoom ? MAX_OUTPUT_TOKENS_WITH_THINKING : MAX_ANSWER_TOKENS,
    }),
    thinking: generation.adaptiveThinking === true ? ('hidden' as const) : undefined,
    effort: EFFORTS.find((effort) => effort === generation.effort),
  };
}

/** Stands for a text that the model did not write. Empty when it wanted more tools, which it does not get. */
function describeEnd(request: DirectRequest, { toolCalls }: RoundAnswer): string {
  const { maxToolCalls } = request;
  const ran = countRunTools(request);
  const isAtLimit = ran >= maxToolCalls;
  // With a limit of 3 and 2 tools run, a silent end gives "(2 tool(s) executed successfully)", but
  // nothing if more calls were wanted. Once 3 have run, the text appears in either case and names
  // the limit.
  if (!isAtLimit && toolCalls.length > 0) return '';
  const limit = isAtLimit ? ` (max tool calls reached: ${maxToolCalls})` : '';
  return `(${ran} tool(s) executed successfully${limit})`;
}
