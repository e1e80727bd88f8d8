import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { USER } from '#store/exchanges/group-exchanges.js';

const QUESTION_START = 'User: ';

/** A question that an AI has put in the user's place is not told as the user's. Answers and other texts stay as they are. */
export function nameAsker(text: string, author: string): string {
  const isQuestion = text.startsWith(QUESTION_START) || text.startsWith(PROVENANCE_LINE_START);
  if (author === USER || !isQuestion) return text;
  const question = text.startsWith(QUESTION_START) ? text.slice(QUESTION_START.length) : text;
  // That line says the same, at length.
  const start = question.startsWith(PROVENANCE_LINE_START) ? question.indexOf(']') + 1 : 0;
  return `An AI asked: ${question.slice(start).trimStart()}`;
}
