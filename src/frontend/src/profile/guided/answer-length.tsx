import { classNames } from '#lib/ui/class-names.js';
import type { GuidedQuestion } from '#shared/profile/guided-profile.js';

type AnswerLengthProps = { text: string; question: GuidedQuestion };

/** Longer answers are taken too; they only make every prompt longer. */
export function AnswerLength({ text, question }: AnswerLengthProps) {
  return (
    <span className={classNames('tabular-nums', isTooLong(text, question) ? 'text-sun' : 'text-ink-faint')}>
      {text.length} / ~{question.maxLength}
    </span>
  );
}

export function isTooLong(text: string, { maxLength }: GuidedQuestion): boolean {
  return text.length > maxLength;
}
