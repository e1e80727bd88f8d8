/*
 * Draws a numbered square for each question, and a press on one makes that question current. Its
 * look comes from the question's own state, while the outline marks the position; the two are
 * independent. Positions count from 0 in the interview and from 1 on screen.
 */
import { classNames } from '#lib/ui/class-names.js';
import { type AskedQuestion, isAnswered } from './questions.js';
import type { Interview } from './use-interview.js';

const LOOKS = {
  answered: 'border-good/60 text-good',
  skipped: 'border-line text-ink-faint line-through',
  unanswered: 'border-line-strong text-ink-soft',
};

/** Where the interview stands, and the way to any question. */
export function QuestionSquares({ interview }: { interview: Interview }) {
  const { questions, current, change, isGenerating, isCreating } = interview;
  return (
    <nav aria-label="Questions" className="flex flex-wrap gap-1.5">
      {questions.map((question, position) => {
        // The word serves as the key to `LOOKS` and as text: the second square may read 'Question
        // 2 — skipped'.
        const state = stateOf(question);
        const hint = `Question ${position + 1} — ${state}`;
        return (
          <button
            key={question.id}
            type="button"
            title={hint}
            aria-label={hint}
            aria-current={position === current}
            disabled={isGenerating || isCreating}
            onClick={() => change({ current: position })}
            className={classNames(
              'size-7 rounded-md border text-xs tabular-nums disabled:opacity-50',
              LOOKS[state],
              position === current && 'bg-raised outline-2 outline-sun',
            )}
          >
            {position + 1}
          </button>
        );
      })}
    </nav>
  );
}

function stateOf(question: AskedQuestion): keyof typeof LOOKS {
  // Has to come first: `isAnswered` is false for a skipped question as well, which would then pass
  // for unanswered.
  if (question.isSkipped) return 'skipped';
  return isAnswered(question) ? 'answered' : 'unanswered';
}
