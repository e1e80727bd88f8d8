import type { ChatStreamEvent } from '#shared/chat/chat-events.js';

/** What a provider has counted, as input and answer nodes keep it. */
export function readUsageFields(event: Extract<ChatStreamEvent, { type: 'usage' }>) {
  return {
    actualInputTokens: event.inputTokens,
    actualOutputTokens: event.outputTokens || 0,
    cacheReadTokens: event.cacheReadTokens || 0,
    cacheCreationTokens: event.cacheCreationTokens || 0,
    contextVariant: event.contextVariant || 'standard',
    tokensRecordedAt: event.timestamp || new Date().toISOString(),
  };
}
