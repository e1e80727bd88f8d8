import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** A message as the chat routes receive it: `content` is a text, or a list of text and image parts. */
export type ChatMessage = {
  role: string;
  content: unknown;
  /** What only this request tells the model, with the message. It is not the user's word, and nobody remembers it. */
  aside?: string;
  /** Of a system message: when what it says was true, if that was at the beginning of the conversation. */
  knownAtMs?: number;
};

/** The messages of a request body. Fields that no provider knows would make some refuse the request, so they go. */
export function readChatMessages(messages: unknown): ChatMessage[] {
  if (!Array.isArray(messages)) return [];
  return messages.flatMap((message) =>
    isRecord(message) && typeof message.role === 'string'
      ? [
          {
            role: message.role,
            content: message.content,
            ...(typeof message.aside === 'string' && { aside: message.aside }),
            ...(typeof message.knownAtMs === 'number' && { knownAtMs: message.knownAtMs }),
          },
        ]
      : [],
  );
}

/** A text field of a request body, trimmed. Undefined when it says nothing. */
export function readTextField(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined;
}

/** The memories that were added to the request, and the caller's own instructions. */
export function joinSystemTexts(messages: ChatMessage[]): string {
  return messages
    .flatMap(({ role, content }) => (role === 'system' ? [joinText(content).trim()] : []))
    .filter(Boolean)
    .join('\n\n');
}

/** A new list, whose first system message begins with the text. */
export function prependSystemText(messages: ChatMessage[], text: string): ChatMessage[] {
  const index = messages.findIndex(({ role }) => role === 'system');
  const first = messages[index];
  if (!first) return [{ role: 'system', content: text }, ...messages];
  return messages.with(index, { ...first, content: putFirst(text, first.content) });
}

/** The moment that the system text speaks of: it stays the same while the conversation goes on. */
export function readKnownTime(messages: ChatMessage[]): Date {
  return new Date(messages.find(({ knownAtMs }) => knownAtMs)?.knownAtMs ?? Date.now());
}

export function withoutSystemMessages(messages: ChatMessage[]): ChatMessage[] {
  return messages.filter(({ role }) => role !== 'system');
}

export function findLastUserContent(messages: ChatMessage[]): unknown {
  return messages.findLast(({ role }) => role === 'user')?.content;
}

/** What a message says in words. */
export function joinText(content: unknown): string {
  if (typeof content === 'string') return content;
  if (!Array.isArray(content)) return '';
  return content
    .flatMap((part) => (isRecord(part) && part.type === 'text' ? [String(part.text ?? '')] : []))
    .join('\n');
}

/** The same without a mark between the parts, for models that read one text. */
export function concatText(content: unknown): string {
  if (typeof content === 'string') return content;
  return listOf(content)
    .map((part) => textOf(recordOf(part).text))
    .join('');
}

/** For readers that take nothing else: what is no text is written down as JSON. */
export function contentToText(content: unknown): string {
  return typeof content === 'string' ? content : (JSON.stringify(content) ?? '');
}

/** The message as a provider takes it: what is told with it stands above it. */
export function joinAside({ role, content, aside }: ChatMessage): ChatMessage {
  if (!aside) return { role, content };
  if (typeof content === 'string') return { role, content: `${aside}\n\n---\n\n${content}` };
  return { role, content: [{ type: 'text', text: aside }, ...listOf(content)] };
}

function putFirst(text: string, content: unknown): unknown {
  if (Array.isArray(content)) return [{ type: 'text', text }, ...content];
  return typeof content === 'string' && content !== '' ? `${text}\n\n${content}` : text;
}
