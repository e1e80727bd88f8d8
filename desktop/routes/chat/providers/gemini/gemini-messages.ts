import type { ChatMessage } from '../../../../utils/chat/chat-messages.js';
import { listReadableParts } from '../../../../utils/chat/image-parts.js';
import type { ProviderRequest } from '../provider-request.js';

/** Texts and pictures. What holds neither is written down before it is masked. */
export function toReadableMessages({ messages, redact }: ProviderRequest): ChatMessage[] {
  return redact(
    messages.map(({ role, content }) => {
      if (typeof content === 'string') return { role, content };
      const parts = listReadableParts(content);
      return { role, content: parts.length > 0 ? parts : (JSON.stringify(content) ?? '') };
    }),
  );
}
