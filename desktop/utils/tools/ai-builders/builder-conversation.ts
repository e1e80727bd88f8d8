import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ChatMessage } from '../../models/chat/chat-messages.js';
import type { Builder } from './builder.js';

/** What the model is told of the conversation so far. Earlier tool calls reach it as the text that was stored of them. */
export function toBuilderMessages(
  turns: unknown[],
  { joinsMessages, codeLanguage }: Pick<Builder, 'joinsMessages' | 'codeLanguage'>,
): ChatMessage[] {
  const messages: { role: string; content: string }[] = [];
  for (const turn of turns) {
    const message = toMessage(turn, codeLanguage);
    // One empty message would make the provider refuse the whole conversation for good.
    if (!message?.content.trim()) continue;
    const last = messages.at(-1);
    if (joinsMessages && last?.role === message.role) last.content += `\n\n${message.content}`;
    else messages.push(message);
  }
  return messages;
}

function toMessage(turn: unknown, codeLanguage: string) {
  const { type, content, code, filename, language } = recordOf(turn);
  if (type === 'user') return { role: 'user', content: textOf(content) };
  if (type === 'code' && textOf(code)) {
    const heading = `[Code file: ${textOf(filename) || 'unknown'}]`;
    const fenced = `\`\`\`${textOf(language) || codeLanguage}\n${code}\n\`\`\``;
    return { role: 'assistant', content: `${heading}\n${fenced}` };
  }
  if (type === 'assistant' || type === 'code') return { role: 'assistant', content: textOf(content) };
  return undefined;
}
