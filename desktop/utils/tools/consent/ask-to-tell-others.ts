import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { shortenText } from '#shared/texts/cut-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { projectMark } from '#store/privacy/marked-record.js';
import { readPrivacyMarks } from '#store/privacy/privacy-marks.js';

const MAX_SHOWN_LENGTH = 500;

type Memory = Pick<MemoryManager, 'baseMemoryPath' | 'findRepetition'>;

type Telling = {
  /** Where the text goes, as in "Other programs may read …". */
  place: string;
  text: string;
  /** What the user has said themselves, and what others can read already. */
  known: string;
  /** Of a private project nobody else hears anyway. */
  projectId?: string;
};

/** Asks before a model writes what the user keeps private into something that programs outside may read. */
export async function askToTellOthers(
  memoryManager: Memory,
  { place, text, known, projectId }: Telling,
): Promise<ConsentQuestion | null> {
  if (!text.trim()) return null;
  const { isShared } = await readPrivacyMarks(memoryManager.baseMemoryPath);
  if (projectId && !isShared({ madeFrom: [projectMark(projectId)] })) return null;
  const { madeFrom } = await memoryManager.findRepetition({ question: known, answer: text });
  if (isShared({ madeFrom })) return null;
  return {
    title: 'Write something private where others read it?',
    message: `Other programs may read ${place}. The model would write into it what you keep from them:\n\n“${shortenText(text, MAX_SHOWN_LENGTH)}”`,
    confirmLabel: 'Write it',
  };
}

/** One question for all that speaks against a call; null where nothing does. */
export function joinQuestions(...questions: (ConsentQuestion | null)[]): ConsentQuestion | null {
  const open = questions.filter((question) => question !== null);
  const [first] = open;
  if (!first) return null;
  return {
    ...first,
    message: open.map(({ message }) => message).join('\n\n'),
    isDestructive: open.some((question) => question.isDestructive),
    // What is asked about each time is so together with others, too.
    lastingFor: open.every((question) => question.lastingFor)
      ? open.flatMap((question) => question.lastingFor!)
      : undefined,
  };
}
