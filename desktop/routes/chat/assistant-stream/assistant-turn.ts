import type { Request } from 'express';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import {
  type ChatMessage,
  findLastUserContent,
  readChatMessages,
  readTextField,
} from '../../../utils/models/chat/chat-messages.js';
import type { FittedTools } from '../../../utils/models/chat/fit-tool-count.js';
import { findMessageAuthor } from '../../../utils/models/chat/provenance.js';
import { resolveModelProvider } from '../../../utils/models/model-id/model-id.js';
import type { ChatToolkit } from '../chat-toolkit.js';

/** All that one request to the assistant stream needs from beginning to end. */
export type AssistantTurn = FittedTools & {
  /** As received, with the memories that were added to it. */
  messages: ChatMessage[];
  model: string;
  /** Who has given the newest answer: another model, where the provider has ended the one that was asked. */
  answeredBy?: string;
  executeTool: (name: string, args: JsonRecord) => Promise<unknown>;
  projectId?: string;
  graphId?: string;
  /** What the usage log books the turn under. */
  feature: string;
  write(event: ChatStreamEvent): void;
  /** The caller reads along while the model writes. */
  wantsPieces: boolean;
  /** Aborted when the caller leaves before the end, or stops the turn. */
  signal: AbortSignal;
  /** Aborted when the user stops the turn: not even the call under way goes on. */
  stop: AbortSignal;
  /** Aborted when nobody will read the rest: the model is not asked again. */
  abandoned: AbortSignal;
};

const DEFAULT_FEATURE = 'lumora-chat';

export async function prepareTurn(
  chat: ChatToolkit,
  req: Request,
  caller: Pick<AssistantTurn, 'write' | 'wantsPieces' | 'signal' | 'stop' | 'abandoned'>,
): Promise<AssistantTurn> {
  const { messages, toolMode, feature, currentProjectId, currentGraphId, bypassedNodes }: JsonRecord =
    req.body ?? {};
  const projectId = readTextField(currentProjectId);
  const conversation = readChatMessages(messages);
  const userMessage = findLastUserContent(conversation);
  const model = chat.getOrchestratorModel();
  const provider = resolveModelProvider(model);
  return {
    write: caller.write,
    wantsPieces: caller.wantsPieces,
    signal: caller.signal,
    stop: caller.stop,
    abandoned: caller.abandoned,
    messages: conversation,
    model,
    ...(await chat.offerTools({ toolMode, provider, messages: conversation, projectId, bypassedNodes })),
    executeTool: chat.createToolExecutor(
      {
        currentProjectId: projectId,
        currentGraphId,
        bypassedNodes,
        userMessage,
        author: findMessageAuthor(req, userMessage),
      },
      // A model on this computer stops when its caller leaves.
      provider === 'local' ? caller.signal : caller.stop,
    ),
    projectId,
    graphId: readTextField(currentGraphId),
    feature: readTextField(feature) ?? DEFAULT_FEATURE,
  };
}
