import { addToGroup } from '#shared/values/group-by.js';
import type { Repetition } from './repeated-marks.js';

/** The canvas writes an answer down right after it came. */
const MAX_ANSWERS = 50;

/**
 * What the last answers repeat of private things. Their messages are written down by the window, which does not know it, and
 * a short one has no whole turn that would tell it later.
 */
export function createRecentAnswers() {
  /** At a roundtable, several models answer in one turn. */
  const repetitions = new Map<string, Promise<Repetition>[]>();

  function note(turnId: string, repetition: Promise<Repetition>): void {
    addToGroup(repetitions, turnId, repetition);
    if (repetitions.size > MAX_ANSWERS) repetitions.delete(repetitions.keys().next().value!);
  }

  /** Undefined for a turn that is not among them. */
  async function findMarks(turnId: string): Promise<string[] | undefined> {
    const found = repetitions.get(turnId);
    return found && (await Promise.all(found)).flatMap(({ madeFrom }) => madeFrom);
  }

  return { note, findMarks };
}
