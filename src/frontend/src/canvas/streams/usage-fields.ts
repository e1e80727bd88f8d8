import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { countPromptTokens } from '#shared/models/usage.js';

/** What a provider has counted, as input and answer nodes keep it. */
export function readUsageFields(event: Extract<ChatStreamEvent, { type: 'usage' }>) {
  return {
    // What the provider knew already takes room in the model's window as well.
    actualInputTokens: countPromptTokens(event.provider, event),
    actualOutputTokens: event.outputTokens || 0,
    cacheReadTokens: event.cacheReadTokens || 0,
    cacheCreationTokens: event.cacheCreationTokens || 0,
    contextVariant: event.contextVariant || 'standard',
    tokensRecordedAt: event.timestamp || new Date().toISOString(),
  };
}
