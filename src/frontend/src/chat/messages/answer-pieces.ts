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
export function* listAnswerTexts(messages: LinearMessage[], index: number): Generator<string> {
  const first = messages[index]!;
  if (first.role !== 'assistant') return;
  for (let at = index; at < messages.length && messages[at]!.role !== 'user'; at++) {
    const message = messages[at]!;
    if (message.role !== 'assistant' || message.provider !== first.provider) continue;
    const said = message.segments.filter(({ type }) => type !== 'thought');
    const text = message.content || said.map(({ content }) => content).join('\n\n');
    if (text) yield text;
  }
}
