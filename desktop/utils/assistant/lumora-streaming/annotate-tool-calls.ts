import type { ChatMessage } from '../../models/chat/chat-messages.js';

type StoredMessage = { role: string; content: string; toolCalls?: { name: string }[] };

const MAX_NAMES = 6;

/**
 * Stored messages as a model gets them. They hold no tool calls, only what was said: a long conversation would teach
 * the model to report results without calling a tool. So each message says which tools were really called for it.
 */
export function annotateExecutedToolCalls(messages: readonly StoredMessage[]): ChatMessage[] {
  return messages.map(({ role, content, toolCalls = [] }) => {
    if (role !== 'assistant' || toolCalls.length === 0) return { role, content };
    return { role, content: describeCalls(toolCalls, content) };
  });
}

/** In the model's own voice: over a note of the system's inside its message, a model has refused the whole request. */
function describeCalls(toolCalls: { name: string }[], text: string): string {
  const count = toolCalls.length;
  const names = [...new Set(toolCalls.map(({ name }) => name).filter(Boolean))];
  const more = names.length > MAX_NAMES ? ` +${names.length - MAX_NAMES} more` : '';
  const record = `(For the record, I executed ${count} real tool call${count === 1 ? '' : 's'} in this turn — ${names.slice(0, MAX_NAMES).join(', ')}${more}`;
  if (!text.trim()) return `${record}.)`;
  return `${record} — and the text below reports ${count === 1 ? 'its' : 'their'} actual results.)\n${text}`;
}
