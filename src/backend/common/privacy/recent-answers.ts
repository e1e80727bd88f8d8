import type { AnsweredTurn, Repetition } from './repeated-marks.js';

type Answer = Pick<AnsweredTurn, 'answer' | 'conversationId'>;

/** The canvas writes an answer down right after it came. */
const MAX_ANSWERS = 50;
const START_LENGTH = 100;

/**
 * What the last answers repeat of private things. Their messages are written down by the window, which does not know it, and
 * a short one has no whole turn that would tell it later.
 */
export function createRecentAnswers() {
  const answers = new Map<string, Promise<Repetition>>();

  function note(answer: Answer, repetition: Promise<Repetition>): void {
    answers.set(keyOf(answer), repetition);
    if (answers.size > MAX_ANSWERS) answers.delete(answers.keys().next().value!);
  }

  /** Undefined for an answer that is not among them. */
  async function findMarks(answer: Answer): Promise<string[] | undefined> {
    return (await answers.get(keyOf(answer)))?.madeFrom;
  }

  return { note, findMarks };
}

function keyOf({ answer, conversationId }: Answer): string {
  return `${conversationId}\n${answer.slice(0, START_LENGTH).trim()}`;
}
