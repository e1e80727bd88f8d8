import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { isOwnName } from '#shared/memory/own-name.js';
import { withoutTime } from '#shared/memory/spoken-text.js';
import { ANSWER_START, QUESTION_START } from '#shared/memory/turn-text.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { readTag } from '../records/read-tag.js';
import { isTalk, isWholeTurn } from './group-exchanges.js';
import { isAsking } from './join-messages.js';
import { readAskingAi } from './user-voice.js';

const ASSISTANT = 'lumora-orchestrator';
const ADDED_START = /^(?:User|Assistant|(?:Lumora|An AI) asked|\d{4}(?:-\d\d){0,2}): /;

/**
 * A memory's text as models are told it: a single message comes with its speaker, a question that an AI has put in the user's
 * place does not pass for the user's own words, and an event of the timeline comes with its date, as it may have been written
 * down years later. Whoever writes memories into a prompt or an answer for models takes their texts from here.
 */
export function writeForModels(memory: MemoryEntry, text = memory.content): string {
  const told = writeWithoutSpeaker(memory, text);
  if (told !== text || !isTalk(memory) || isWholeTurn(memory)) return told;
  const start = isOwnName(readTag(memory.tags, 'speaker')) ? QUESTION_START : ANSWER_START;
  // A question that was joined with its answer names both.
  return text.startsWith(start) ? text : start + text;
}

/** For lines that have a place of their own for the speaker. */
export function writeWithoutSpeaker(memory: MemoryEntry, text = memory.content): string {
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

/** The text of a memory that models were told, to compare it with others. */
export function withoutAddedStart(told: string): string {
  return told.replace(ADDED_START, '');
}
