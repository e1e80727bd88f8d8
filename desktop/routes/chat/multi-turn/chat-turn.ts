/*
 * Prepares one turn and leaves its course to playRounds. The composed prompt serves twice: its
 * messages are the conversation that the loop extends with tool results, and each provider round
 * is built from the same prompt.
 */
import { findLastUserContent } from '../../../utils/models/chat/chat-messages.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ChatRequest } from './chat-request.js';
import { playRounds } from './play-rounds.js';
import { findProfileNote } from './profile-notes.js';
import { runProviderRound } from './providers/provider-round.js';
import { composePrompt } from './round-prompt.js';
import type { TurnRecord } from './turn-record.js';

/** One turn of the multi-turn chat, for its record. */
export async function runChatTurn(
  chat: ChatToolkit,
  request: ChatRequest,
  record: TurnRecord,
): Promise<void> {
  const { messages, model, tools, json, projectId, graphId, feature, author, leaving } = request;
  // Goes unchanged into each round of the turn, so that all their calls are accounted for under
  // one feature and project.
  const account = { route: '/api/chat', feature, projectId };
  const prompt = await composePrompt(chat, request);
  await playRounds(chat, {
    record,
    model,
    tools,
    conversation: prompt.messages,
    // Spreading the prompt hands on the messages array itself, not a copy. With a copy, the model
    // would not see what its tools gave back in earlier rounds.
    playRound: (mayCallTools) =>
      runProviderRound(chat, { ...prompt, model, tools, mayCallTools, json, account, leaving }),
    executeTool: chat.createToolExecutor({
      currentProjectId: projectId,
      currentGraphId: graphId,
      userMessage: findLastUserContent(messages),
      author,
    }),
    findNote: findProfileNote,
    limitNotice: { limitReached: 'in this conversation', reason: 'max_turns_reached' },
  });
}
