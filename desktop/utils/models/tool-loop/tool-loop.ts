import type { ProposedToolCall } from '../model-rounds/model-round.js';
import { type CallHandling, type CallOutcome, createCallRunner } from './call-runner.js';
import { fitResults } from './fit-results.js';
import { BUDGET_NOTE, SYNTHESIS_NOTE } from './tool-loop-notices.js';

/** One turn of a model that may use tools: what the callers do in their own ways. */
export type ToolLoop<Answer> = CallHandling & {
  /** Asks the model and shows what it says. After `again` it is asked once more, in place of an answer that will not do. */
  askModel(mayCallTools: boolean): Promise<AskedRound<Answer> | 'again'>;
  /** Adds an answer and the results of its calls to the conversation, for the next time that the model is asked. */
  tellModel(round: FinishedRound<Answer>): void;
  /** The first answer, where it is there already. */
  opening?: AskedRound<Answer>;
  limits: LoopLimits;
  /** Ends the turn before the model is asked again. A tool that runs is never cut short. */
  signal?: AbortSignal;
  /** Begins no further tool either. Otherwise those of an answer all run: half of its writes would be worse than none. */
  stopsBetweenTools?: boolean;
};

type AskedRound<Answer> = {
  answer: Answer;
  /** None ends the turn. */
  calls: ProposedToolCall[];
};

export type FinishedRound<Answer> = {
  answer: Answer;
  results: CallOutcome[];
  /** What the model has to know beside the results; may be empty. */
  remarks: string;
};

/** A model that never stops calling tools would cost the user's money without end. */
type LoopLimits = {
  /** Each call of the model is one. */
  steps?: number;
  /** So many tools of an answer belong to its step; each further one is a step itself. Otherwise all belong to it. */
  toolsPerStep?: number;
  toolCalls?: number;
  /** The last step gets no tools, so that the model has to answer. Otherwise the turn ends with the tools of that step. */
  endsWithAnswer?: boolean;
  /** In letters, of a single result. */
  resultLength?: number;
};

export type LoopEnd = 'answered' | 'out-of-steps' | 'out-of-tool-calls' | 'stopped';

/** Lets a model call tools until it answers without one. Rejects when a call of the model fails. */
export async function playToolLoop<Answer>(loop: ToolLoop<Answer>): Promise<LoopEnd> {
  const { askModel, tellModel, limits, signal, stopsBetweenTools } = loop;
  const { steps: maxSteps = Number.POSITIVE_INFINITY, toolsPerStep = Number.POSITIVE_INFINITY } = limits;
  const runCalls = createCallRunner(loop);
  let { opening } = loop;
  let steps = 0;
  let toolCalls = 0;
  let mayCallTools = true;

  function mayRun(index: number): boolean {
    if (stopsBetweenTools && signal?.aborted) return false;
    const isStep = index >= toolsPerStep;
    if (toolCalls === limits.toolCalls || (isStep && steps === maxSteps)) return false;
    toolCalls += 1;
    if (isStep) steps += 1;
    return true;
  }

  while (steps < maxSteps) {
    if (signal?.aborted) return 'stopped';
    steps += 1;
    const asked = opening ?? (await askModel(mayCallTools));
    opening = undefined;
    if (asked === 'again') continue;
    const { answer, calls } = asked;
    if (calls.length === 0 || !mayCallTools) return 'answered';

    const { outcomes, isStuck } = await runCalls(calls, mayRun);
    if (toolCalls === limits.toolCalls) return 'out-of-tool-calls';
    const isNextLast = limits.endsWithAnswer === true && steps === maxSteps - 1;
    mayCallTools = !isStuck && !isNextLast;
    const results = fitResults(outcomes, limits.resultLength);
    tellModel({ answer, results, remarks: isStuck ? SYNTHESIS_NOTE : isNextLast ? BUDGET_NOTE : '' });
  }
  return 'out-of-steps';
}
