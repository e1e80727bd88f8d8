import { randomId } from '../../../../src/shared/graph/random-id.js';
import { createToolLoopGuard, type PlannedCall } from '../../models/chat/tool-loop-guard.js';
import { buildArgsErrorNotice, buildBlockNotice } from '../../models/chat/tool-loop-notices.js';
import type { RoundToolCall } from '../../models/model-rounds/model-round.js';
import { runTool, type ToolOutcome, type ToolRunners } from './run-tool.js';
import type { TurnReport } from './turn-report.js';

export type PlacedCall = RoundToolCall & { textPosAtCall: number };

/** Runs the tools of one turn. Some models repeat a call for as long as they are let: nothing is written twice. */
export function createToolRunner(runners: ToolRunners, report: TurnReport) {
  const guard = createToolLoopGuard();

  /** Works through the calls of one answer, in their order. Stuck is a model that has come up with nothing new again. */
  async function runCalls(calls: PlacedCall[]): Promise<{ outcomes: ToolOutcome[]; isStuck: boolean }> {
    const { plan, synthesize } = guard.beginRound(calls);
    const outcomes: ToolOutcome[] = [];
    for (const [index, planned] of plan.entries()) {
      outcomes.push(refuse(planned) ?? (await run(calls[index]!, planned)));
    }
    return { outcomes, isStuck: synthesize };
  }

  async function run(call: PlacedCall, { sig }: PlannedCall): Promise<ToolOutcome> {
    const { id = `call_${randomId(8)}`, name, arguments: args, textPosAtCall } = call;
    const outcome = await runTool(runners, report, { id, name, args, textPosAtCall });
    guard.recordExecuted(sig, { toolId: id, name, args, result: outcome.text });
    return outcome;
  }

  return { runCalls };
}

/** What the model is told in place of a result. Reading again is no harm: what is read may have changed. */
function refuse({ call: { name }, action, matched, reason }: PlannedCall): ToolOutcome | undefined {
  if (action === 'block') return { text: buildBlockNotice(name, matched), images: [], isError: false };
  if (action !== 'argsError') return undefined;
  return { text: buildArgsErrorNotice(name, reason ?? ''), images: [], isError: true };
}
