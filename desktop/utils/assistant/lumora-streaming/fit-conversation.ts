import { contentToText, joinText } from '../../models/chat/chat-messages.js';
import { isPromptTooLong } from '../../models/chat/prompt-too-long.js';
import type { RoundAnswer, RoundMessage, RoundRequest } from '../../models/model-rounds/model-round.js';

type Play = (request: RoundRequest) => Promise<RoundAnswer>;

/**
 * A conversation that has filled its model could never go on, so its oldest messages are left out. Nobody tells how much
 * each model holds: what was refused once is the limit.
 */
export function createConversationFitter() {
  const refusedSizes = new Map<string, number>();

  return async function playFitting(request: RoundRequest, play: Play): Promise<RoundAnswer> {
    const { model, system, tools } = request;
    const promptSize = Buffer.byteLength(JSON.stringify([system, tools]));
    const limit = refusedSizes.get(model) ?? Number.POSITIVE_INFINITY;
    const messages = dropOldest(request.messages, limit - promptSize);
    try {
      return await play({ ...request, messages });
    } catch (error) {
      if (!isPromptTooLong(error)) throw error;
      const size = messages.reduce((sum, message) => sum + sizeOf(message), 0);
      refusedSizes.set(model, promptSize + size);
      if (dropOldest(messages, size).length === messages.length) throw error;
      return playFitting(request, play);
    }
  };
}

/**
 * Goes down to half of the limit each time that the growing conversation would have reached it. So the next turns begin
 * with the same messages, which the provider bills at a fraction then.
 */
function dropOldest(messages: RoundMessage[], limit: number): RoundMessage[] {
  // The turn is about the newest message, and its own rounds follow that.
  const newest = messages.findLastIndex((message) => 'role' in message);
  let start = 0;
  let size = 0;
  for (const [index, message] of messages.entries()) {
    size += sizeOf(message);
    if (size < limit) continue;
    while (start < Math.min(index, newest) && (size > limit / 2 || !isQuestion(messages[start]))) {
      size -= sizeOf(messages[start]!);
      start += 1;
    }
  }
  return messages.slice(start);
}

/** Providers want a conversation to begin with one. */
function isQuestion(message: RoundMessage | undefined): boolean {
  return message !== undefined && 'role' in message && message.role === 'user';
}

/** In bytes, which tell the tokens of all languages alike well enough. Pictures take next to none. */
function sizeOf(message: RoundMessage): number {
  const text =
    'role' in message
      ? joinText(message.content)
      : message.results.map(({ result }) => contentToText(result)).join('');
  return Buffer.byteLength(text);
}
