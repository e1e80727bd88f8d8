import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import { withoutTime } from './spoken-text.js';

const USER = 'User: ';
const ASSISTANT = 'Assistant: ';
const BREAK = '\n\n';

const MIN_ANSWER_LENGTH = 10;

/** Turns with a shorter answer are not kept as a whole. */
export function isLongAnswer(answer: string): boolean {
  return isAsLongAs(MIN_ANSWER_LENGTH, answer.trim());
}

/** How a turn of a chat is kept as one memory. Where no message of the user was answered, it is the answer alone. */
export function writeTurn(user: string | undefined, assistant: string): string {
  return user === undefined ? ASSISTANT + assistant : USER + user + BREAK + ASSISTANT + assistant;
}

/** Undefined for a memory that is no whole turn. The user's words come without the time before them. */
export function readTurn(content: string): { user: string; assistant: string } | undefined {
  const end = content.startsWith(USER) ? content.indexOf(BREAK + ASSISTANT) : -1;
  if (end < 0) return undefined;
  return {
    user: withoutTime(content.slice(USER.length, end)),
    assistant: content.slice(end + BREAK.length + ASSISTANT.length),
  };
}

/** What the model has said in a whole turn, also where it only went on. Undefined for any other memory. */
export function readAnswer(content: string): string | undefined {
  return content.startsWith(ASSISTANT) ? content.slice(ASSISTANT.length) : readTurn(content)?.assistant;
}
