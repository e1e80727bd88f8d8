/*
 * Readies a conversation for the model: string content passes through as the same message object,
 * while other content goes into a copy.
 */
import type { ChatMessage } from '#desktop/utils/models/chat/chat-messages.js';
import { listReadableParts } from '#desktop/utils/models/chat/image-parts.js';
import type { ProviderRequest } from '../provider-request.js';

/** Texts and pictures. What holds neither is written down. */
export function toReadableMessages({ messages }: ProviderRequest): ChatMessage[] {
  return messages.map((message) => {
    const { content } = message;
    if (typeof content === 'string') return message;
    const parts = listReadableParts(content);
    // JSON.stringify gives undefined for undefined content, which becomes an empty string.
    return { ...message, content: parts.length > 0 ? parts : (JSON.stringify(content) ?? '') };
  });
}
