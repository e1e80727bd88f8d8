/*
 * Sorts the questions into named groups: those in GROUP_ORDER first, then the others in the order
 * in which they turn up.
 */
import type { GuidedQuestion } from '#shared/profile/guided-profile.js';

type QuestionGroup = { name: string; questions: GuidedQuestion[] };

const GROUP_ORDER = ['Identity', 'Expertise & Tools', 'Working Style & Values', 'Dynamic Context'];

/** May be left empty as a whole. */
export const OPTIONAL_GROUP = 'Dynamic Context';

export function groupQuestions(questions: GuidedQuestion[]): QuestionGroup[] {
  const names = new Set(questions.map(({ group }) => group));
  const known = GROUP_ORDER.filter((name) => names.has(name));
  // The Set keeps the first place of each name: known names A, C and found names C, X, A give A,
  // C, X.
  return [...new Set([...known, ...names])].map((name) => ({
    name,
    questions: questions.filter(({ group }) => group === name),
  }));
}
