import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { isAsking } from './join-messages.js';
import { withoutTime } from './spoken-text.js';
import { readAskingAi } from './user-voice.js';

const QUESTION_START = 'User: ';
const ASSISTANT = 'lumora-orchestrator';

/**
 * A memory's text as models are told it: a question that an AI has put in the user's place does not pass for the user's own
 * words, and an event of the timeline comes with its date, as it may have been written down years later. Whoever writes
 * memories into a prompt or an answer for models takes their texts from here.
 */
export function nameAsker(memory: MemoryEntry, text = memory.content): string {
  const date = dateOfEvent(memory);
  if (date) return `${date}: ${text}`;
  const isTurn = text.startsWith(QUESTION_START);
  const question = withoutTime(isTurn ? text.slice(QUESTION_START.length) : text);
  const isMarked = question.startsWith(PROVENANCE_LINE_START);
  const asker = readAskingAi(memory);
  if (!isMarked && !(asker && (isTurn || isAsking(memory)))) return text;
  // That line says the same, at length.
  const start = isMarked ? question.indexOf(']') + 1 : 0;
  return `${asker === ASSISTANT ? 'Lumora' : 'An AI'} asked: ${question.slice(start).trimStart()}`;
}

/**
 * A memory as the interface is told it, which names the speakers itself: who has asked, often only another record of the
 * exchange says.
 */
export function tagAsker<Memory extends MemoryEntry>(memory: Memory): Memory {
  const asker = readAskingAi(memory);
  const tag = `actor:${asker}`;
  if (!asker || memory.tags?.includes(tag)) return memory;
  return { ...memory, tags: [tag, ...(memory.tags ?? [])] };
}
