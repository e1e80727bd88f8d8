/** A message in the form in which the chat routes take it. */
export type ProviderMessage = { role: 'user' | 'assistant'; content: string | MessagePart[] };

export type MessagePart =
  | { type: 'text'; text: string }
  | { type: 'image'; source: { type: 'base64'; media_type: string; data: string } };

export function userMessage(content: ProviderMessage['content']): ProviderMessage {
  return { role: 'user', content };
}

export function assistantMessage(content: string): ProviderMessage {
  return { role: 'assistant', content };
}

/** Joins neighbours of one role: some providers refuse a conversation whose roles do not take turns. */
export function coalesceAlternation(messages: ProviderMessage[]): ProviderMessage[] {
  const merged: ProviderMessage[] = [];
  for (const message of messages) {
    const last = merged.at(-1);
    if (last?.role === message.role) last.content = join(last.content, message.content);
    else merged.push({ ...message });
  }
  return merged;
}

function join(
  first: ProviderMessage['content'],
  second: ProviderMessage['content'],
): ProviderMessage['content'] {
  if (typeof first === 'string' && typeof second === 'string') return `${first}\n\n${second}`;
  return [...toParts(first), ...toParts(second)];
}

function toParts(content: ProviderMessage['content']): MessagePart[] {
  return typeof content === 'string' ? [{ type: 'text', text: content }] : content;
}
