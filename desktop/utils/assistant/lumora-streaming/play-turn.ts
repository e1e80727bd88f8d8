import { BUDGET_NOTE, SYNTHESIS_NOTE } from '../../models/chat/tool-loop-notices.js';
import type { PlayedRound, RoundAnswer, RoundRequest } from '../../models/model-rounds/model-round.js';
import { chooseOutputLimit } from '../../models/model-rounds/output-limit.js';
import { explainEnding } from '../../models/model-rounds/read-answer.js';
import { askModel } from './ask-model.js';
import { createToolRunner } from './tool-runner.js';
import { composeMessages } from './turn-messages.js';
import type { TurnReport } from './turn-report.js';
import type { StreamTurnOptions, TurnEnding } from './turn-types.js';

export type TurnModel = Pick<RoundRequest, 'thinking' | 'onSend'> & {
  playRound(request: RoundRequest): Promise<RoundAnswer>;
};

/** A model that never stops calling tools would cost the user's money without end. */
const MAX_ROUNDS = 50;

const CUT_NOTE =
  'Your answer reached its output limit, so its last tool call broke off and was not run. Write less in one call: change a long text section by section.';

/** Lets the model call tools until it answers without one. Rejects when a call of the model fails or is stopped. */
export async function playTurn(
  { playRound, thinking, onSend }: TurnModel,
  turn: StreamTurnOptions,
  report: TurnReport,
): Promise<TurnEnding> {
  const { model, systemPrompt, tools, signal } = turn;
  const { runCalls } = createToolRunner(turn, report);
  const conversation = await composeMessages(turn);
  const rounds: PlayedRound[] = [];
  let toolChoice: RoundRequest['toolChoice'] = turn.toolChoice ?? 'auto';

  for (;;) {
    // Tools that ran when the turn was stopped have ended by now.
    signal.throwIfAborted();
    const request: RoundRequest = {
      model,
      system: [{ text: systemPrompt, isLasting: true }],
      messages: [...conversation, ...rounds],
      isConversationLasting: true,
      tools,
      toolChoice,
      maxTokens: chooseOutputLimit({ model, thinking }),
      thinking,
      signal,
      onSend: rounds.length === 0 ? onSend : undefined,
    };
    const { answer, calls } = await askModel(playRound, request, report);
    const { stopReason } = answer;
    if (calls.length === 0 || stopReason === 'refused' || toolChoice === 'none') {
      return { stopReason, error: explainEnding(answer) };
    }

    const { outcomes, isStuck } = await runCalls(calls);
    const isNextLast = rounds.length === MAX_ROUNDS - 2;
    const notes = [
      ...(stopReason === 'truncated' ? [CUT_NOTE] : []),
      ...(isStuck ? [SYNTHESIS_NOTE] : isNextLast ? [BUDGET_NOTE] : []),
    ];
    const results = outcomes.map(({ text, images, isError }, index) => ({
      call: answer.toolCalls[index]!,
      result: text,
      images,
      isError,
    }));
    rounds.push({ answer, results, remarks: notes.join('\n\n') });
    toolChoice = isStuck || isNextLast ? 'none' : 'auto';
  }
}
