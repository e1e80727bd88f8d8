import { countOf } from '#shared/texts/count-of.js';
import { contentToText, joinText } from '../../models/chat/chat-messages.js';
import { isPromptTooLong } from '../../models/chat/prompt-too-long.js';
import type { RoundAnswer, RoundMessage, RoundRequest } from '../../models/model-rounds/model-round.js';

type Play = (request: RoundRequest) => Promise<RoundAnswer>;

const SEARCH_TOOL = 'search_global_chats';

/**
 * A conversation that has filled its model could never go on, so its oldest messages are left out. Nobody tells how much
 * each model holds: what was refused once is the limit.
 */
export function createConversationFitter() {
  const refusedSizes = new Map<string, number>();

  /** `onLeaveOut` is told how many messages the model did not get, each time that it misses some. */
  return async function playFitting(
    request: RoundRequest,
    play: Play,
    onLeaveOut: (count: number) => void,
  ): Promise<RoundAnswer> {
    const { model, system, tools } = request;
    const promptSize = Buffer.byteLength(JSON.stringify([system, tools]));
    const limit = refusedSizes.get(model) ?? Number.POSITIVE_INFINITY;
    const messages = dropOldest(request.messages, limit - promptSize);
    const leftOutCount = request.messages.length - messages.length;
    try {
      const answer = await play({ ...request, messages: withGap(messages, leftOutCount, tools) });
      if (leftOutCount > 0) onLeaveOut(leftOutCount);
      return answer;
    } catch (error) {
      if (!isPromptTooLong(error)) throw error;
      const size = messages.reduce((sum, message) => sum + sizeOf(message), 0);
      refusedSizes.set(model, promptSize + size);
      if (dropOldest(messages, size).length === messages.length) throw error;
      return playFitting(request, play, onLeaveOut);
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

/** Else the model would take the rest for the whole, and deny what it was told before. */
function withGap(
  messages: RoundMessage[],
  leftOutCount: number,
  tools: RoundRequest['tools'] = [],
): RoundMessage[] {
  const [first] = messages;
  if (leftOutCount === 0 || !first || !('role' in first)) return messages;
  const way = tools.some(({ name }) => name === SEARCH_TOOL) ? ` ${SEARCH_TOOL} finds what was said.` : '';
  const note = `[The conversation began earlier: ${countOf(leftOutCount, 'message')} before this one did not fit.${way}]`;
  const content = Array.isArray(first.content)
    ? [{ type: 'text', text: note }, ...first.content]
    : `${note}\n\n${joinText(first.content)}`;
  return messages.with(0, { ...first, content });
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
