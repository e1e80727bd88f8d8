import { isAsLongAs } from '../../../../shared/is-as-long-as.js';
import type { MemoryRecord } from '../../../../shared/memory-search.js';

const EMPTY_TALK = /^(test|hello|ping|ok|undefined|null|\[object|error:)/i;

const SHORTEST_WORD = 3;

const TYPE_BONUS: Record<string, number> = {
  memo: 10,
  notebook_page: 10,
  conversation: 5,
  chat: 5,
  cursor_chat: 5,
};

/** Best first. The server finds by meaning too; here the very words count, and what has little to say sinks. */
export function rankResults(records: readonly MemoryRecord[], query: string): MemoryRecord[] {
  const phrase = query.trim().toLowerCase();
  const words = phrase.split(/\s+/).filter((word) => isAsLongAs(SHORTEST_WORD, word));
  const ranks = new Map(leaveOutParts(records).map((record) => [record, rankOf(record, phrase, words)]));
  return [...ranks.keys()].sort((a, b) => ranks.get(b)! - ranks.get(a)!);
}

/** What was said and answered is stored as a whole, and each of the two by itself. */
function leaveOutParts(records: readonly MemoryRecord[]): readonly MemoryRecord[] {
  const wholes = records.filter(({ type }) => type === 'conversation');
  const isWithin = (part: MemoryRecord, whole: MemoryRecord) =>
    part.timestamp === whole.timestamp && whole.content.includes(part.content.trim());
  return records.filter(
    (record) => record.type !== 'chat' || !wholes.some((whole) => isWithin(record, whole)),
  );
}

function rankOf({ type, content }: MemoryRecord, phrase: string, words: string[]): number {
  const text = content.toLowerCase();
  const trimmed = content.trim();
  let rank = Object.hasOwn(TYPE_BONUS, type) ? TYPE_BONUS[type]! : 0;
  if (text.includes(phrase)) rank += 100;
  if (words.length > 0) rank += (40 * words.filter((word) => text.includes(word)).length) / words.length;
  if (trimmed.length < 50) rank -= 30;
  else if (trimmed.length < 100) rank -= 10;
  else if (trimmed.length > 300) rank += 5;
  if (EMPTY_TALK.test(trimmed)) rank -= 25;
  return rank;
}
