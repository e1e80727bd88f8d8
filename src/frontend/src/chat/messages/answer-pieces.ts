import type { LinearMessage } from '../../canvas/transcripts/linear-messages.js';

/** Whether the same model goes on speaking; tools that it has used between do not matter. */
export function isContinued(messages: LinearMessage[], index: number): boolean {
  const message = messages[index]!;
  if (message.role !== 'assistant') return false;
  let before = index - 1;
  while (messages[before]?.role === 'tool') before--;
  const other = messages[before];
  return other?.role === 'assistant' && other.provider === message.provider;
}

/** All that the model says from this message on, up to the next question. To the reader that is one answer. */
export function readWholeAnswer(messages: LinearMessage[], index: number): string {
  const first = messages[index]!;
  if (first.role !== 'assistant') return '';
  const texts: string[] = [];
  for (let at = index; at < messages.length && messages[at]!.role !== 'user'; at++) {
    const message = messages[at]!;
    if (message.role !== 'assistant' || message.provider !== first.provider) continue;
    const said = message.segments.filter(({ type }) => type !== 'thought');
    texts.push(message.content || said.map(({ content }) => content).join('\n\n'));
  }
  return texts.filter(Boolean).join('\n\n');
}
