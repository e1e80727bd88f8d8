import type { JsonRecord } from '../../../../../src/shared/records.js';
import type { ChatMessage } from '../../../../utils/chat/chat-messages.js';
import type { ToolDefinition } from '../../../../utils/chat/tool-converters.js';
import type { ProposedToolCall } from '../../../../utils/chat/tool-loop-guard.js';
import type { ApiUsage } from '../../../../utils/usage-log/log-api-usage.js';
import type { ChatToolkit } from '../../chat-toolkit.js';

export const MAX_OUTPUT_TOKENS = 16_384;

/** One complete call of a model. */
export type ChatRound = {
  model: string;
  system: string;
  /** Without system messages. */
  messages: ChatMessage[];
  tools: ToolDefinition[];
  /** Set when the answer shall be JSON; such a round offers no tools. */
  json?: { schema?: JsonRecord };
  /** What the usage log books the call under. */
  account: { route: string; feature: string; projectId?: string };
};

export type ChatRoundResult = {
  /** Empty when the model wrote none. */
  content: string;
  /** The first one: what else the model wants, it has to ask for again. */
  toolCall?: ProposedToolCall;
  /** Set when `content` is not the model's, but says why there is no answer. */
  failed?: true;
};

/** What the model said or, where it said nothing, what is known of why. */
export function toSpoken(text: string, notice: string | undefined): ChatRoundResult {
  return text || !notice ? { content: text } : { content: notice, failed: true };
}

/** Waits out a provider's rate limits, and books the call that succeeds under the model that was really asked. */
export async function callProvider<Answer>(
  chat: ChatToolkit,
  { account }: ChatRound,
  asked: Pick<ApiUsage, 'provider' | 'model' | 'contextVariant'>,
  call: () => Promise<Answer>,
): Promise<Answer> {
  const response = await chat.retryApiCallWithLogging(call);
  chat.recordUsageSafe({ ...account, ...asked, response });
  return response;
}
