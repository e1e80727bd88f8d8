/*
 * Takes a tool call that the model proposed, lets the loop guard decide on it, and gives the
 * messages for the next round. A permitted call goes through runTool and is then reported to the
 * guard; a refused one is only recorded and explained to the model. When the guard wants a
 * synthesis, the caller learns that no more tools may be offered.
 */
import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import { buildToolResultMessage } from '../../../utils/models/chat/tool-image.js';
import type {
  PlannedCall,
  ProposedToolCall,
  ToolLoopGuard,
} from '../../../utils/models/chat/tool-loop-guard.js';
import {
  buildArgsErrorNotice,
  buildBlockNotice,
  buildReplayNotice,
  SYNTHESIS_NOTE,
} from '../../../utils/models/chat/tool-loop-notices.js';
import type { ExecuteRequestTool } from '../local-services.js';
import { findProfileNote } from './profile-notes.js';
import { runTool } from './run-tool.js';
import type { TurnRecord } from './turn-record.js';

type ToolTurn = {
  model: string;
  guard: ToolLoopGuard;
  executeTool: ExecuteRequestTool;
  record: TurnRecord;
};

/** Runs a call unless the guard refuses it. Gives what the model is told, and whether it may call more tools. */
export async function runGuardedTool(
  turn: ToolTurn,
  call: ProposedToolCall,
): Promise<{ messages: ChatMessage[]; toolsAvailable: boolean }> {
  const { plan, round, synthesize } = turn.guard.beginRound([call]);
  // The guard is given a list of one, so the plan is relied on to have a first entry.
  const planned = plan[0]!;
  const messages =
    planned.action === 'execute' ? await execute(turn, planned, round) : [refuse(turn.record, planned)];
  // The note comes last, after the result or refusal that the model is to draw on.
  if (synthesize) messages.push(toUserMessage(SYNTHESIS_NOTE));
  return { messages, toolsAvailable: !synthesize };
}

async function execute(turn: ToolTurn, { call, sig }: PlannedCall, round: number): Promise<ChatMessage[]> {
  const finished = await runTool(turn.executeTool, turn.record, call);
  const { name, args, result } = finished;
  // Reported only after the run, so a tool that throws is never noted as executed. A call of round
  // 3 gets the id turn_3, which a later refusal can cite as matchedPrior.
  turn.guard.recordExecuted(sig, { toolId: `turn_${round}`, name, args, result });
  const note = findProfileNote(name, result);
  return [buildToolResultMessage(turn.model, finished), ...(note ? [toUserMessage(note)] : [])];
}

function refuse(record: TurnRecord, { call, action, reason, matched }: PlannedCall): ChatMessage {
  const { name, arguments: args } = call;
  if (action === 'argsError') {
    const result = { error: `Malformed JSON arguments: ${reason}` };
    record.add({ type: 'toolCall', name, arguments: args, result, status: 'error' });
    return toUserMessage(buildArgsErrorNotice(name, reason ?? ''));
  }
  const result = { blocked: true, action, reason, matchedPrior: matched?.toolId ?? null };
  record.add({ type: 'toolCall', name, arguments: args, result, status: 'blocked' });
  // Only a replay has a notice of its own; the other refusals share the block notice.
  return toUserMessage((action === 'replay' ? buildReplayNotice : buildBlockNotice)(name, matched));
}

function toUserMessage(content: string): ChatMessage {
  return { role: 'user', content };
}
