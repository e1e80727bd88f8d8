import { buildSystemAnchor } from '../../../../utils/models/chat/system-anchor.js';
import type { RoundAnswer, RoundMessage } from '../../../../utils/models/model-rounds/model-round.js';
import { joinTexts } from '../../../../utils/models/model-rounds/read-answer.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { askModel, type StreamTurn, sayAnswer, sayStepsUsedUp } from '../stream-turn.js';
import { type GeminiCall, listCalls, runGeminiCall, type ToldResults } from './gemini-calls.js';
import { toReadableMessages } from './gemini-messages.js';
import { EMPTY_REPLY_NUDGE, FIRST_STEP_NUDGE, TOOL_GUIDANCE, TOOL_PREAMBLE } from './prompt-texts.js';
import { findQuestion } from './search-query.js';

/** In each, the model answers and one tool runs, or one more tool of the same answer. */
const MAX_STEPS = 25;

const MAX_OUTPUT_TOKENS = 8000;
const TEMPERATURE = 0.2;

/** Gemini tends to write about tools in place of calling them, and to answer nothing: both are made up for here. */
export function createGeminiStreamRoute(chat: ChatToolkit) {
  return createProviderStreamRoute(chat, 'google', (turn) => answer(chat, turn));
}

async function answer(chat: ChatToolkit, turn: StreamTurn): Promise<void> {
  const hasTools = turn.toolMode !== 'none';
  const question = findQuestion(turn.messages);
  const messages: RoundMessage[] = toReadableMessages(turn);
  if (hasTools) messages.unshift(toUserMessage(TOOL_PREAMBLE));
  const pending: GeminiCall[] = [];
  let told: ToldResults = { results: [], remarks: [] };

  for (let step = 1; step <= MAX_STEPS; step++) {
    if (pending.length === 0) {
      let answer: RoundAnswer;
      try {
        answer = await ask(chat, turn, messages);
      } catch (error) {
        closeFailedTurn(turn, chat.describeFailure(error) || 'Unknown error');
        return;
      }
      const text = joinTexts(answer, '\n');
      const nudge = answer.stopReason === 'complete' && chooseNudge(turn, text, step);
      if (nudge) {
        messages.push(toUserMessage(nudge));
        continue;
      }
      if (!sayAnswer(turn, answer, '\n') || !hasTools) return;
      pending.push(...listCalls(answer, text));
      if (pending.length === 0) return;
      told = { results: [], remarks: [] };
      messages.push({ answer, ...told });
    }
    await runGeminiCall(turn, pending.shift()!, told, question);
  }
  sayStepsUsedUp(turn);
}

function ask(chat: ChatToolkit, turn: StreamTurn, messages: RoundMessage[]): Promise<RoundAnswer> {
  return askModel(chat, turn, {
    system: `${buildSystemAnchor(turn.tools)}\n\n${TOOL_GUIDANCE}`,
    messages,
    toolChoice: turn.toolMode === 'none' ? 'none' : 'auto',
    maxTokens: MAX_OUTPUT_TOKENS,
    temperature: TEMPERATURE,
  });
}

function toUserMessage(content: string): RoundMessage {
  return { role: 'user', content };
}

/** What the model is asked to do instead of an answer that calls no tool, if that is not good enough. */
function chooseNudge({ toolMode }: StreamTurn, text: string, step: number): string | undefined {
  if (!text) return EMPTY_REPLY_NUDGE;
  return step === 1 && toolMode !== 'none' && toolMode !== 'force' ? FIRST_STEP_NUDGE : undefined;
}

/** The answer is closed all the same, with what there is of it. */
function closeFailedTurn(turn: StreamTurn, error: string): void {
  turn.write({ type: 'error', error });
  turn.ending = { text: turn.finalText || `⚠️ Gemini API Error: ${error}`, error };
}
