import { toLine } from '#shared/texts/to-line.js';
import { readSide } from '#store/exchanges/group-exchanges.js';
import { readSentOn, withoutTime } from '#store/exchanges/spoken-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { joinText, readChatMessages } from '../../utils/models/chat/chat-messages.js';
import type { BundleRequest } from '../bundle/pieces.js';
import { startOf } from '../canvas-talk.js';
import { listSaid } from '../said-messages.js';
import { threadTag } from '../thread-memory.js';

/** Where an answer ends with a question, what the user said next stands behind it. */
const REPLY = /\n\nUser: /;

/**
 * Tells the memories of this very conversation that its present branch does not hold: the answer to the question that is
 * asked again, and all that came of one that the user has changed. What a memo has replaced is older than the messages that
 * are left, and may be told.
 */
export async function createTakenBackTest(
  memoryManager: Pick<MemoryManager, 'getConversation'>,
  { threadId, graphId, messages = [] }: BundleRequest,
): Promise<(memory: StoredEntry) => boolean> {
  if (!threadId || !graphId) return () => false;
  const isOfThread = ({ tags }: StoredEntry) => tags?.includes(threadTag(threadId)) ?? false;
  const history = readChatMessages(messages);
  const earlier = history.slice(
    0,
    history.findLastIndex(({ role }) => role === 'user'),
  );
  const asked = new Set(listSaid(earlier).map((text) => startOf(readSentOn(withoutTime(text)))));
  const answers = earlier.filter(({ role }) => role === 'assistant').map(({ content }) => joinText(content));
  const answered = toLine(answers.join('\n'));

  const isAsked = (turn: StoredEntry) => asked.has(startOf(readSide(turn, 'user')));
  const isHeld = (turn: StoredEntry) => {
    const [answer = '', reply] = readSide(turn, 'assistant').split(REPLY);
    const isReplyHeld = reply === undefined || asked.has(startOf(reply));
    return isAsked(turn) && answered.includes(startOf(toLine(answer))) && isReplyHeld;
  };
  const turns = (await memoryManager.getConversation(graphId)).filter(isOfThread);
  const heldSinceMs = turns.filter(isAsked).reduce((first, turn) => Math.min(first, timeOf(turn)), Infinity);
  const isReplacedByMemo = (turn: StoredEntry) => heldSinceMs < Infinity && timeOf(turn) < heldSinceMs;

  return (memory) =>
    isOfThread(memory) &&
    // Its brief tells the same, as far as it still holds.
    (memory.type === 'conversation_summary' || !(isHeld(memory) || isReplacedByMemo(memory)));
}
