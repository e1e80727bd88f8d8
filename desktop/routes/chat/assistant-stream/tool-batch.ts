import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import { hasFailed } from '../../../utils/models/chat/tool-failure.js';
import { buildToolResultMessage, takeToolImages } from '../../../utils/models/chat/tool-image.js';
import type { PlannedCall, RoundPlan, ToolLoopGuard } from '../../../utils/models/chat/tool-loop-guard.js';
import {
  buildArgsErrorNotice,
  buildBlockNotice,
  buildReplayNotice,
} from '../../../utils/models/chat/tool-loop-notices.js';
import type { AssistantTurn } from './assistant-turn.js';

/** Works through the calls of one answer, in their order, and returns what the model is told of each. */
export async function runToolBatch(
  turn: AssistantTurn,
  guard: ToolLoopGuard,
  { plan, round }: RoundPlan,
): Promise<ChatMessage[]> {
  const messages: ChatMessage[] = [];
  for (const [index, planned] of plan.entries()) {
    const { name, arguments: args } = planned.call;
    const id = `${Date.now()}_${round}_${index}`;
    turn.write({ type: 'tool-start', tool: { id, name, args } });
    messages.push(planned.action === 'execute' ? await runTool(id, planned) : refuseTool(id, planned));
  }
  return messages;

  async function runTool(id: string, { call: { name, arguments: args }, sig }: PlannedCall) {
    const { result, images } = takeToolImages(await turn.executeTool(name, args));
    guard.recordExecuted(sig, { toolId: id, name, args, result });
    const status = hasFailed(result) ? 'error' : 'success';
    turn.write({ type: 'tool-result', tool: { id, name }, status, result });
    return buildToolResultMessage(turn.model, { name, args, result, images });
  }

  function refuseTool(id: string, { call: { name }, action, reason, matched }: PlannedCall): ChatMessage {
    const tool = { id, name };
    if (action === 'argsError') {
      const error = `Malformed JSON arguments: ${reason}`;
      turn.write({ type: 'tool-result', tool, status: 'error', result: { error } });
      return { role: 'user', content: buildArgsErrorNotice(name, reason ?? '') };
    }
    const result = { blocked: true, action, reason, matchedToolId: matched?.toolId ?? null };
    turn.write({ type: 'tool-result', tool, status: 'blocked', result });
    const buildNotice = action === 'replay' ? buildReplayNotice : buildBlockNotice;
    return { role: 'user', content: buildNotice(name, matched) };
  }
}
