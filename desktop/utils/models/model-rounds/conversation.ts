import { isRecord } from '#shared/values/unknown-values.js';
import { type ChatMessage, joinAside } from '../chat/chat-messages.js';
import type { AnswerState, PlayedRound, RoundAnswer, RoundMessage, RoundRequest } from './model-round.js';

// What the providers' modules share where they put a conversation into their own form.

/** What a provider has sent is read by that provider alone. */
export function readState<Form extends AnswerState['form']>(
  { state, model }: Pick<RoundAnswer, 'state' | 'model'>,
  form: Form,
): Extract<AnswerState, { form: Form }> {
  if (state.form !== form) throw new Error(`Another provider cannot go on where ${model} has called tools`);
  return state as Extract<AnswerState, { form: Form }>;
}

/** For providers that find out themselves which part of a prompt they know already. */
export function joinSystem(system: NonNullable<RoundRequest['system']>): string {
  if (typeof system === 'string') return system;
  return system
    .map(({ text }) => text)
    .filter((text) => text.trim())
    .join('\n\n');
}

/** What follows the results of tools in messages of the user, where the results themselves hold no pictures. */
export function listAsides({ results, remarks }: PlayedRound): ChatMessage[] {
  const pictures = results.flatMap(({ call, images = [] }) =>
    images.map((image) => [{ type: 'text', text: `Here is the image from the ${call.name} tool:` }, image]),
  );
  const asides: unknown[] = [...pictures, ...(remarks?.length ? [remarks] : [])];
  return asides.map((content) => ({ role: 'user', content }));
}

/** The request with all that is told beside its messages in them. Goes before whatever looks at the messages. */
export function tellAsides(request: RoundRequest): RoundRequest {
  const telling = request.messages.flatMap(withoutBlankTexts);
  const messages = telling.map((message) => ('answer' in message ? message : joinAside(message)));
  const passingMessage = telling.findIndex((message) => 'aside' in message);
  return { ...request, messages, ...(passingMessage >= 0 && { passingMessage }) };
}

/** Over a single one, which a failed turn may have left, a provider refuses the whole conversation. */
function withoutBlankTexts(message: RoundMessage): RoundMessage[] {
  if ('answer' in message) return [message];
  const { content, aside } = message;
  const isBlank = (text: unknown) => text === null || text === undefined || String(text).trim() === '';
  if (!Array.isArray(content)) return isBlank(content) && !aside ? [] : [message];
  const parts = content.filter((part) => !(isRecord(part) && part.type === 'text' && isBlank(part.text)));
  return parts.length > 0 || aside ? [{ ...message, content: parts }] : [];
}
