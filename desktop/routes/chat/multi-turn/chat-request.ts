import type { Request } from 'express';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import {
  type ChatMessage,
  findLastUserContent,
  readChatMessages,
  readTextField,
} from '../../../utils/models/chat/chat-messages.js';
import type { FittedTools } from '../../../utils/models/chat/fit-tool-count.js';
import { findMessageAuthor } from '../../../utils/models/chat/provenance.js';
import { isLocalModelId, resolveModelProvider } from '../../../utils/models/model-id/model-id.js';
import type { ChatToolkit } from '../chat-toolkit.js';

/** All that one turn of the multi-turn chat needs to know of its request. */
export type ChatRequest = FittedTools & {
  /** As received, with the memories that were added to it. */
  messages: ChatMessage[];
  /** The one that answers. */
  model: string;
  /** Set when the answer shall be JSON, of the schema's form if there is one. */
  json?: { schema?: JsonRecord };
  /** For callers that want an answer, and not Lumora's. */
  skipsIdentity: boolean;
  /** The AI that has written the message in the user's place. */
  author?: string;
  projectId?: string;
  graphId?: string;
  /** What the usage log books the turn under. */
  feature: string;
  leaving?: AbortSignal;
};

const DEFAULT_FEATURE = 'lumora-chat-legacy';

/** Their requests carry text of web pages and of strangers, which could talk a model into using tools. */
const FOREIGN_TEXT_FEATURE = /^content-writing-|^tweet-drafter$/;

export async function prepareChatRequest(
  chat: ChatToolkit,
  { body: given, kestrelbayActor }: Pick<Request, 'body' | 'kestrelbayActor'>,
  model: string,
): Promise<ChatRequest> {
  const body = recordOf(given);
  const { responseSchema: schema } = body;
  const json = body.jsonMode === true ? { schema: isRecord(schema) ? schema : undefined } : undefined;
  const feature = readTextField(body.feature) ?? DEFAULT_FEATURE;
  const getsTools = !json && !isLocalModelId(model) && !FOREIGN_TEXT_FEATURE.test(feature);
  const messages = readChatMessages(body.messages);
  const projectId = readTextField(body.currentProjectId);
  const toolMode = getsTools ? undefined : 'none';
  return {
    messages,
    model,
    ...(await chat.offerTools({ toolMode, provider: resolveModelProvider(model), messages, projectId })),
    json,
    skipsIdentity: body.skipLumoraIdentity === true,
    author: findMessageAuthor({ body, kestrelbayActor }, findLastUserContent(messages)),
    projectId,
    graphId: readTextField(body.currentGraphId),
    feature,
  };
}
