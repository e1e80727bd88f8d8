import { findLastUserContent } from '../../../utils/models/chat/chat-messages.js';
import { createToolLoopGuard } from '../../../utils/models/chat/tool-loop-guard.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ChatRequest } from './chat-request.js';
import { playRounds } from './play-rounds.js';
import { runProviderRound } from './providers/provider-round.js';
import { composeRoundPrompt } from './round-prompt.js';
import { runGuardedTool } from './run-guarded-tool.js';
import type { TurnRecord } from './turn-record.js';

const LIMIT_NOTICE = { limitReached: 'in this conversation', reason: 'max_turns_reached' };

const STUCK_TEXT =
  'I could not make further progress with tool calls this turn; the evidence gathered above is what I have.';

/** Lets the model call tools, one in each round, until it answers without one. */
export async function runChatTurn(
  chat: ChatToolkit,
  request: ChatRequest,
  record: TurnRecord,
): Promise<void> {
  const { model, tools, json, projectId, graphId, feature, author } = request;
  const turn = {
    model,
    guard: createToolLoopGuard(),
    executeTool: chat.createToolExecutor({
      currentProjectId: projectId,
      currentGraphId: graphId,
      userMessage: findLastUserContent(request.messages),
      author,
    }),
    record,
  };
  const account = { route: '/api/chat', feature, projectId };
  // What the model says in between stays out, so that every provider sees the same kind of conversation.
  const conversation = [...request.messages];
  let toolsAvailable = tools.length > 0;

  await playRounds(record, LIMIT_NOTICE, async () => {
    const prompt = await composeRoundPrompt(chat, request, { conversation, toolsAvailable });
    try {
      const result = await runProviderRound(chat, { ...prompt, model, tools, json, account });
      const { content, toolCall, failed } = result;
      if (failed) {
        record.addFailure(content, content);
      } else if (!toolCall) {
        record.addAnswer(result);
      } else if (!toolsAvailable) {
        record.addAnswer(result, [{ type: 'assistantText', content: content || STUCK_TEXT }]);
      } else {
        const outcome = await runGuardedTool(turn, toolCall);
        conversation.push(...outcome.messages);
        toolsAvailable = outcome.toolsAvailable;
        return true;
      }
    } catch (error) {
      record.addFailure(chat.describeFailure(error));
    }
    return false;
  });
}
