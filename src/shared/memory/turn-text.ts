import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import { withoutTime } from './spoken-text.js';

export const QUESTION_START = 'User: ';
export const ANSWER_START = 'Assistant: ';
const BREAK = '\n\n';

const MIN_ANSWER_LENGTH = 10;

/** Turns with a shorter answer are not kept as a whole. */
export function isLongAnswer(answer: string): boolean {
  return isAsLongAs(MIN_ANSWER_LENGTH, answer.trim());
}

/** How a turn of a chat is kept as one memory. Where no message of the user was answered, it is the answer alone. */
export function writeTurn(user: string | undefined, assistant: string): string {
  return user === undefined
    ? ANSWER_START + assistant
    : QUESTION_START + user + BREAK + ANSWER_START + assistant;
}

/** Undefined for a memory that is no whole turn. The user's words come without the time before them. */
export function readTurn(content: string): { user: string; assistant: string } | undefined {
  const end = content.startsWith(QUESTION_START) ? content.indexOf(BREAK + ANSWER_START) : -1;
  if (end < 0) return undefined;
  return {
    user: withoutTime(content.slice(QUESTION_START.length, end)),
    assistant: content.slice(end + BREAK.length + ANSWER_START.length),
  };
}

/** What the model has said in a whole turn, also where it only went on. Undefined for any other memory. */
export function readAnswer(content: string): string | undefined {
  return content.startsWith(ANSWER_START) ? content.slice(ANSWER_START.length) : readTurn(content)?.assistant;
}
