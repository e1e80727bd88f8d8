import type { ChatMessage } from '#desktop/utils/models/chat/chat-messages.js';
import { listReadableParts } from '#desktop/utils/models/chat/image-parts.js';

/** Texts and pictures. What holds neither is left as it is, for the provider to judge. */
export function toReadableMessages(messages: ChatMessage[]): ChatMessage[] {
  return messages.map((message) => {
    const parts = listReadableParts(message.content);
    return parts.length > 0 ? { ...message, content: parts } : message;
  });
}
