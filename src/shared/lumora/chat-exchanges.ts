import { deriveTitle } from './derive-title.js';
import { nameExchange, type OverlayConversation, type OverlayMessage } from './lumora-chat.js';

/** A question with its answers. */
export function groupExchanges<Message extends Pick<OverlayMessage, 'role'>>(
  messages: readonly Message[],
): Message[][] {
  const exchanges: Message[][] = [];
  for (const message of messages) {
    if (message.role === 'user' || exchanges.length === 0) exchanges.push([message]);
    else exchanges.at(-1)!.push(message);
  }
  return exchanges;
}

/** The conversation with these messages in place of its own. Its first words name it. */
export function withMessages(
  conversation: OverlayConversation,
  messages: OverlayMessage[],
): OverlayConversation {
  const [first] = messages;
  const [former] = conversation.messages;
  const isNamed = conversation.title && first && former && nameExchange(first) === nameExchange(former);
  return {
    ...conversation,
    messages,
    title: first && !isNamed ? deriveTitle(first.content) : conversation.title,
  };
}
