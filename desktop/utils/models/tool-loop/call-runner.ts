import { randomLetters } from '#shared/values/random-id.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ProposedToolCall, ToolResult } from '../model-rounds/model-round.js';
import { createToolLoopGuard, type PlannedCall, type ToolLoopGuardOptions } from './tool-loop-guard.js';
import { buildArgsErrorNotice, buildBlockNotice, buildReplayNotice } from './tool-loop-notices.js';

/** How the calls of one turn are made, and which may be repeated. */
export type CallHandling = Pick<ToolLoopGuardOptions, 'mayRepeat'> & {
  /**
   * Makes a call in front of the user's eyes. A tool that fails gives a result like any other, which the model can react
   * to; what this throws ends the turn.
   */
  runCall(call: ProposedToolCall, id: string): Promise<ToolResult>;
  /**
   * Shows a call that is not made: its arguments are unfinished, or it repeats an earlier one. What this gives, the model
   * is told in place of the usual notice.
   */
  refuseCall?(refused: RefusedCall): JsonRecord | undefined;
  /** Otherwise a call goes by the provider's id, or by a new one. */
  nameCall?(round: number, index: number): string;
  /** Reads again what has been read, since it may have changed. Otherwise the model gets the earlier result. */
  readsAgain?: boolean;
};

export type RefusedCall = Omit<PlannedCall, 'sig'> & { id: string };

export type CallOutcome = ToolResult & {
  /** The call was not made, and the model is told why. */
  isRefused?: true;
};

/**
 * Makes the calls of one turn. Some models repeat a call for as long as they are let: nothing is written twice, and who
 * comes up with nothing new again is stuck.
 */
export function createCallRunner(handling: CallHandling) {
  const { runCall, refuseCall, nameCall, readsAgain, mayRepeat } = handling;
  const guard = createToolLoopGuard({ mayRepeat });

  /** Works through the calls of one answer, in their order, for as long as another may be made. */
  return async function runCalls(calls: ProposedToolCall[], mayRun = (_index: number) => true) {
    const { plan, round, synthesize: isStuck } = guard.beginRound(calls);
    const outcomes: CallOutcome[] = [];
    for (const [index, planned] of plan.entries()) {
      if (!mayRun(index)) break;
      const id = nameCall?.(round, index) ?? planned.call.id ?? newToolId();
      const isMade = planned.action === 'execute' || (readsAgain && planned.action === 'replay');
      outcomes.push(await (isMade ? run(planned, id) : refuse({ ...planned, id })));
    }
    return { outcomes, isStuck };
  };

  async function run({ call, sig }: PlannedCall, id: string): Promise<CallOutcome> {
    const outcome = await runCall(call, id);
    const { name, arguments: args } = call;
    const { result, isError: hasFailed } = outcome;
    guard.recordExecuted(sig, { toolId: id, name, args, result, hasFailed });
    return outcome;
  }

  function refuse(refused: RefusedCall): CallOutcome {
    const { call, action } = refused;
    const result = refuseCall?.(refused) ?? buildNotice(refused);
    return { call, result, isError: action === 'argsError', isRefused: true };
  }
}

/** What the user sees in place of a result. Streams and whole answers name the repeated call in fields of their own. */
export function describeRefused(
  { action, reason, matched }: RefusedCall,
  matchedField: 'matchedToolId' | 'matchedPrior',
): { status: 'error' | 'blocked'; result: JsonRecord } {
  if (action === 'argsError') {
    return { status: 'error', result: { error: `Malformed JSON arguments: ${reason}` } };
  }
  const result = { blocked: true, action, reason, [matchedField]: matched?.toolId ?? null };
  return { status: 'blocked', result };
}

function buildNotice({ call: { name }, action, reason, matched }: RefusedCall): string {
  if (action === 'argsError') return buildArgsErrorNotice(name, reason ?? '');
  return action === 'replay' ? buildReplayNotice(name, matched) : buildBlockNotice(name, matched);
}

function newToolId(): string {
  return `tool_${Date.now()}_${randomLetters(4)}`;
}
