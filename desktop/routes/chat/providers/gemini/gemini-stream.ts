import { readKnownTime } from '#desktop/utils/models/chat/chat-messages.js';
import { buildSystemAnchor } from '#desktop/utils/models/chat/system-anchor.js';
import type { RoundAnswer, RoundMessage } from '#desktop/utils/models/model-rounds/model-round.js';
import { NoCallError } from '#desktop/utils/models/model-rounds/play-in-pieces.js';
import { joinTexts } from '#desktop/utils/models/model-rounds/read-answer.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { askModel, playStreamedRounds, type StreamTurn, sayAnswer } from '../stream-turn.js';
import { listCalls, runGeminiCall, toGeminiRound } from './gemini-calls.js';
import { toReadableMessages } from './gemini-messages.js';
import { EMPTY_REPLY_NUDGE, FIRST_STEP_NUDGE, TOOL_GUIDANCE, TOOL_PREAMBLE } from './prompt-texts.js';
import { findQuestion } from './search-query.js';

/** In each, the model answers and one tool runs, or one more tool of the same answer. */
const MAX_STEPS = 25;

const MAX_OUTPUT_TOKENS = 8000;
const TEMPERATURE = 0.2;

/** Gemini tends to write about tools in place of calling them, and to answer nothing: both are made up for here. */
export function createGeminiStreamRoute(chat: ChatToolkit) {
  return createProviderStreamRoute(chat, 'google', '\n', (turn) => answer(chat, turn));
}

async function answer(chat: ChatToolkit, turn: StreamTurn): Promise<void> {
  const question = findQuestion(turn.messages);
  const messages: RoundMessage[] = toReadableMessages(turn);
  if (turn.toolMode !== 'none') messages.unshift(toUserMessage(TOOL_PREAMBLE));
  let isFirst = true;

  try {
    await playStreamedRounds(turn, {
      limits: { steps: MAX_STEPS, toolsPerStep: 1 },
      async askModel(mayCallTools) {
        const answer = await ask(chat, turn, { messages, mayCallTools, isFirst }).catch(ignoreMissingCall);
        const nudge = answer ? chooseNudge(turn, answer, isFirst) : FIRST_STEP_NUDGE;
        isFirst = false;
        if (!answer || nudge) {
          messages.push(toUserMessage(nudge ?? FIRST_STEP_NUDGE));
          return 'again';
        }
        const text = joinTexts(answer, '\n');
        return { answer, calls: sayAnswer(turn, answer) ? listCalls(answer, text) : [] };
      },
      tellModel: (round) => void messages.push(toGeminiRound(round)),
      runCall: (call, id) => runGeminiCall(turn, call, id, question),
    });
  } catch (error) {
    // No failure.
    turn.stop.throwIfAborted();
    closeFailedTurn(turn, chat.describeFailure(error) || 'Unknown error');
  }
}

function ask(
  chat: ChatToolkit,
  turn: StreamTurn,
  { messages, mayCallTools, isFirst }: { messages: RoundMessage[]; mayCallTools: boolean; isFirst: boolean },
): Promise<RoundAnswer> {
  const request = {
    system: `${buildSystemAnchor(turn.tools, readKnownTime(turn.messages))}\n\n${TOOL_GUIDANCE}`,
    messages,
    toolChoice: mayCallTools && turn.toolMode !== 'none' ? ('auto' as const) : ('none' as const),
    maxTokens: MAX_OUTPUT_TOKENS,
    temperature: TEMPERATURE,
  };
  return askModel(chat, turn, request, { waitsForCall: isFirst && mustCallFirst(turn) });
}

/** The answer is as good as one that has come to its end without a call. */
function ignoreMissingCall(error: unknown): null {
  if (error instanceof NoCallError) return null;
  throw error;
}

function toUserMessage(content: string): RoundMessage {
  return { role: 'user', content };
}

/** What the model is asked to do instead of an answer that calls no tool, if that is not good enough. */
function chooseNudge(turn: StreamTurn, answer: RoundAnswer, isFirst: boolean): string | undefined {
  if (answer.stopReason !== 'complete') return undefined;
  if (!joinTexts(answer, '\n')) return EMPTY_REPLY_NUDGE;
  return isFirst && mustCallFirst(turn) ? FIRST_STEP_NUDGE : undefined;
}

/** Whether a first answer that calls no tool is thrown away. */
function mustCallFirst({ toolMode }: StreamTurn): boolean {
  return toolMode !== 'none' && toolMode !== 'force';
}

/** The answer is closed all the same, with what there is of it. */
function closeFailedTurn(turn: StreamTurn, error: string): void {
  turn.write({ type: 'error', error });
  turn.ending = { text: turn.finalText || `⚠️ Gemini API Error: ${error}`, error };
}
