import type { GuidedQuestion } from '../../../../shared/guided-profile.js';
import { classNames } from '../../lib/class-names.js';

const DEFAULT_LENGTH = 300;

export function isTooLong(text: string, { maxLength = DEFAULT_LENGTH }: Partial<GuidedQuestion>): boolean {
  return text.length > maxLength;
}

/** Longer answers are taken too; they only make every prompt longer. */
export function AnswerLength({ text, question }: { text: string; question: GuidedQuestion }) {
  return (
    <span className={classNames('tabular-nums', isTooLong(text, question) ? 'text-sun' : 'text-ink-faint')}>
      {text.length} / ~{question.maxLength || DEFAULT_LENGTH}
    </span>
  );
}
