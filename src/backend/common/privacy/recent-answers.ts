import { holdsLines, toLines } from '../exchanges/holds-text.js';
import type { AnsweredTurn, Repetition } from './repeated-marks.js';

type Answer = Pick<AnsweredTurn, 'answer' | 'conversationId'>;

/** The canvas writes an answer down right after it came. */
const MAX_ANSWERS = 50;

/**
 * What the last answers repeat of private things. Their messages are written down by the window, which does not know it, and
 * a short one has no whole turn that would tell it later.
 */
export function createRecentAnswers() {
  const answers: { lines: string; conversationId?: string; repetition: Promise<Repetition> }[] = [];

  function note({ answer, conversationId }: Answer, repetition: Promise<Repetition>): void {
    answers.push({ lines: toLines(answer), conversationId, repetition });
    if (answers.length > MAX_ANSWERS) answers.shift();
  }

  /** Undefined for an answer that is not among them. */
  async function findMarks({ answer, conversationId }: Answer): Promise<string[] | undefined> {
    const lines = toLines(answer);
    const found = answers.findLast(
      (known) =>
        known.conversationId === conversationId &&
        // Either may have more parts.
        (holdsLines(known.lines, lines) || holdsLines(lines, known.lines)),
    );
    return (await found?.repetition)?.madeFrom;
  }

  return { note, findMarks };
}
