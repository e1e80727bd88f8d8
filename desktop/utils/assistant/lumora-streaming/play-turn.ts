import { supportsForcedToolUse } from '../../models/chat/anthropic-helpers.js';
import type {
  PlayedRound,
  ProposedToolCall,
  RoundAnswer,
  RoundRequest,
} from '../../models/model-rounds/model-round.js';
import { chooseOutputLimit } from '../../models/model-rounds/output-limit.js';
import { explainEnding } from '../../models/model-rounds/read-answer.js';
import { DEFAULT_READ_TOOLS } from '../../models/tool-loop/read-tools.js';
import { playToolLoop } from '../../models/tool-loop/tool-loop.js';
import { askModel } from './ask-model.js';
import { handleCalls } from './run-tool.js';
import { composeMessages } from './turn-messages.js';
import type { TurnReport } from './turn-report.js';
import type { StreamTurnOptions, TurnEnding } from './turn-types.js';

export type TurnModel = Pick<RoundRequest, 'thinking' | 'onSend'> & {
  playRound(request: RoundRequest): Promise<RoundAnswer>;
};

const MAX_ROUNDS = 50;

const CUT_NOTE =
  'Your answer reached its output limit, so its last tool call broke off and was not run. Write less in one call: change a long text section by section.';

const UNASKED_NOTE =
  'Not run: you were made to call a tool, and this one changes something. If the user wants that, call it again.';

/** Lets the model call tools until it answers without one. Rejects when a call of the model fails or is stopped. */
export async function playTurn(
  { playRound, thinking, onSend }: TurnModel,
  turn: StreamTurnOptions,
  report: TurnReport,
): Promise<TurnEnding> {
  const { model, systemPrompt, tools, signal } = turn;
  const conversation = await composeMessages(turn);
  const rounds: PlayedRound[] = [];
  const placeOfCall = new Map<ProposedToolCall, number | undefined>();
  const handling = handleCalls(turn, report, (call) => placeOfCall.get(call));
  let ending: TurnEnding = {};

  /** Only the first answer has to begin with a tool. */
  function isForced(): boolean {
    return rounds.length === 0 && turn.toolChoice === 'any' && supportsForcedToolUse(model);
  }

  const end = await playToolLoop({
    async askModel(mayCallTools) {
      const request: RoundRequest = {
        model,
        system: [{ text: systemPrompt, isLasting: true }],
        messages: [...conversation, ...rounds],
        isConversationLasting: true,
        // In each round the same: some models refuse their own earlier thoughts once the tools have changed.
        tools,
        toolChoice: mayCallTools ? (isForced() ? 'any' : 'auto') : 'none',
        maxTokens: chooseOutputLimit({ model, thinking }),
        thinking,
        account: turn.account,
        signal,
        onSend: rounds.length === 0 ? onSend : undefined,
      };
      const { answer, places } = await askModel(playRound, request, report);
      const { stopReason, toolCalls } = answer;
      for (const [index, call] of toolCalls.entries()) placeOfCall.set(call, places[index]);
      ending = { stopReason, error: explainEnding(answer) };
      return { answer, calls: stopReason === 'refused' ? [] : toolCalls };
    },
    tellModel({ answer, results, remarks }) {
      const notes = [...(answer.stopReason === 'truncated' ? [CUT_NOTE] : []), remarks];
      rounds.push({ answer, results, remarks: notes.filter(Boolean).join('\n\n') });
    },
    ...handling,
    async runCall(call, id) {
      if (!isForced() || DEFAULT_READ_TOOLS.has(call.name)) return handling.runCall(call, id);
      // Nobody may have wanted this change. As a failure, since only what has failed may be called once more.
      return { call, result: UNASKED_NOTE, isError: true };
    },
    // What is too long has been cut; what her own tools give, she needs whole.
    limits: { steps: MAX_ROUNDS, endsWithAnswer: true, resultLength: Number.POSITIVE_INFINITY },
    signal,
  });
  // Who has stopped the turn knows it.
  return end === 'stopped' ? {} : ending;
}
