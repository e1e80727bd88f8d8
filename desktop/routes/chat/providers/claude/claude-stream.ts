/*
 * Answers a streamed chat turn with an Anthropic model, in rounds of one model call and the tools
 * it asks for. An anchor text is put before the prompt, whose system messages are then joined into
 * one lasting system text, while the other messages go into `messages`. The rounds share that
 * array: `tellModel` appends to it, and the next call sends it whole.
 */
import {
  joinSystemTexts,
  prependSystemText,
  readKnownTime,
  withoutSystemMessages,
} from '#desktop/utils/models/chat/chat-messages.js';
import { buildSystemAnchor } from '#desktop/utils/models/chat/system-anchor.js';
import type { RoundMessage } from '#desktop/utils/models/model-rounds/model-round.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { askModel, playStreamedRounds, type StreamTurn, sayAnswer } from '../stream-turn.js';

/** Each may be followed by tools. */
const MAX_MODEL_CALLS = 6;

/** Thoughts, words and the arguments of tools share it. */
const MAX_OUTPUT_TOKENS = 64_000;

export function createClaudeStreamRoute(chat: ChatToolkit) {
  return createProviderStreamRoute(chat, 'anthropic', '\n\n', (turn) => answer(chat, turn));
}

async function answer(chat: ChatToolkit, turn: StreamTurn): Promise<void> {
  const showsThinking = chat.settingsManager.getSettings().anthropicShowThinking === true;
  const prompt = prependSystemText(
    turn.messages,
    buildSystemAnchor(turn.tools, readKnownTime(turn.messages)),
  );
  const messages: RoundMessage[] = withoutSystemMessages(prompt);

  await playStreamedRounds(turn, {
    limits: { steps: MAX_MODEL_CALLS },
    async askModel(mayCallTools) {
      const answer = await askModel(chat, turn, {
        system: [{ text: joinSystemTexts(prompt), isLasting: true }],
        messages,
        isConversationLasting: true,
        toolChoice: mayCallTools ? undefined : 'none',
        maxTokens: MAX_OUTPUT_TOKENS,
        thinking: showsThinking ? 'shown' : undefined,
      });
      const thoughts = answer.thoughts.join('\n\n');
      // Written before `sayAnswer`, so that the thoughts of a round come ahead of its words, as
      // one event however many blocks they filled.
      if (thoughts) turn.write({ type: 'thinking', text: thoughts });
      // Where `sayAnswer` returns false, the calls of the answer are dropped and no tool runs.
      return { answer, calls: sayAnswer(turn, answer) ? answer.toolCalls : [] };
    },
    tellModel: (round) => void messages.push(round),
  });
}
