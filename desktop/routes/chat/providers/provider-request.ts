import type { Request } from 'express';
import type { CloudProvider } from '#shared/models/catalog.js';
import { recordOf } from '#shared/values/unknown-values.js';
import {
  type ChatMessage,
  findLastUserContent,
  readChatMessages,
  readTextField,
} from '../../../utils/models/chat/chat-messages.js';
import { findMessageAuthor } from '../../../utils/models/chat/provenance.js';
import { injectProviderIdentity } from '../../../utils/models/chat/provider-identity.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ExecuteRequestTool } from '../local-services.js';
import { PROVIDER_ROUTES } from './provider-routes.js';

/** What a provider's whole answer and its stream both take from a request. */
export type ProviderRequest = {
  provider: CloudProvider;
  model: string;
  /** With the memories and the model's own name in them. The turn is remembered from these. */
  messages: ChatMessage[];
  toolMode?: string;
  executeTool: ExecuteRequestTool;
  graphId?: string;
  /** What the usage log books each call under. */
  account: { route: string; feature: string; projectId?: string };
};

export function readProviderRequest(
  chat: ChatToolkit,
  { body: given, kestrelbayActor }: Pick<Request, 'body' | 'kestrelbayActor'>,
  {
    provider,
    model,
    path,
    stop,
  }: { provider: CloudProvider; model: string; path: string; stop?: AbortSignal },
): ProviderRequest {
  const body = recordOf(given);
  const projectId = readTextField(body.currentProjectId);
  const userMessage = findLastUserContent(readChatMessages(body.messages));
  return {
    provider,
    model,
    messages: injectProviderIdentity(readChatMessages(body.messages), provider, model),
    toolMode: readTextField(body.toolMode),
    executeTool: chat.createToolExecutor(
      {
        currentProjectId: projectId,
        currentGraphId: body.currentGraphId,
        sessionId: body.sessionId,
        userMessage,
        author: findMessageAuthor({ body, kestrelbayActor }, userMessage),
      },
      stop,
    ),
    graphId: readTextField(body.currentGraphId),
    account: {
      route: `/api${path}`,
      feature: readTextField(body.feature) ?? PROVIDER_ROUTES[provider].path.slice(1),
      projectId,
    },
  };
}
