import type { ChatStreamEvent } from '../../../../src/shared/chat-events.js';
import type { ToolDefinition } from '../../../utils/chat/tool-converters.js';
import type { ProposedToolCall } from '../../../utils/chat/tool-loop-guard.js';
import type { RoundPrompt } from './round-prompt.js';

export const MAX_OUTPUT_TOKENS = 16_384;

/** One complete call to a provider. */
export type CloudRound = RoundPrompt & {
  model: string;
  tools: ToolDefinition[];
  feature: string;
  projectId?: string;
  write(event: ChatStreamEvent): void;
};

export type RoundAnswer = { text: string; toolCalls: ProposedToolCall[] };

/** What a provider's own file makes of its answer. */
export type ProviderAnswer = RoundAnswer & {
  /** The id that was sent. */
  model: string;
  /** As it came, for its token counts. */
  response: unknown;
  contextVariant?: '1m' | 'standard';
  /** Why there is no answer. It is shown to the user, but neither goes on in the conversation nor is remembered. */
  notice?: string;
};
