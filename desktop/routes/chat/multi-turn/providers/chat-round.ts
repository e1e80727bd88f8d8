import type { ChatMessage } from '#desktop/utils/models/chat/chat-messages.js';
import type { ToolDefinition } from '#desktop/utils/models/chat/tool-converters.js';
import type { ProposedToolCall } from '#desktop/utils/models/model-rounds/model-round.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

/** One complete call of a model. */
export type ChatRound = {
  model: string;
  system: string;
  /** Without system messages. */
  messages: ChatMessage[];
  tools: ToolDefinition[];
  mayCallTools: boolean;
  /** Set when the answer shall be JSON; such a round offers no tools. */
  json?: { schema?: JsonRecord };
  /** What the usage log books the call under. */
  account: { route: string; feature: string; projectId?: string };
  /** Aborted when the caller has left. It ends a model on this computer, for which others wait. */
  leaving?: AbortSignal;
};

export type ChatRoundResult = {
  /** Empty when the model wrote none. */
  content: string;
  /** Missing where no provider was asked. */
  answeredBy?: string;
  /** The first one: what else the model wants, it has to ask for again. */
  toolCall?: ProposedToolCall;
  /** The end of `content` is missing. */
  truncated?: true;
  /** Set when `content` is not the model's, but says why there is no answer. */
  failed?: true;
};
