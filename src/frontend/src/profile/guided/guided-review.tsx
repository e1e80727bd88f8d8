/*
 * Lists the answers by group before they are applied, and leads back to a question when its answer
 * is clicked. It holds no state: the texts are read through profile.answerOf, and clicks go out
 * through the callbacks.
 */
import { Button } from '#lib/ui/button.js';
import type { GuidedQuestion } from '#shared/profile/guided-profile.js';
import { toAnswerText } from './guided-answers.js';
import { groupQuestions, OPTIONAL_GROUP } from './question-groups.js';
import type { GuidedProfile } from './use-guided-profile.js';

type GuidedReviewProps = {
  profile: GuidedProfile;
  questions: GuidedQuestion[];
  /**
   * The index counts through all the questions, not through the group. With four questions ahead
   * of it in the list, the first one of the second group opens as 4, not 0.
   */
  onOpen: (index: number) => void;
  onBack: () => void;
  onApply: () => void;
};

export function GuidedReview({ profile, questions, onOpen, onBack, onApply }: GuidedReviewProps) {
  // Trimmed, so an answer of nothing but spaces gives an empty text and is shown as not answered.
  const textOf = ({ id }: GuidedQuestion) => toAnswerText(profile.answerOf(id)).trim();
  // The optional group is left out while none of its answers has text. Every other group stays, so
  // that its gaps can be seen.
  const groups = groupQuestions(questions).filter(
    (group) => group.name !== OPTIONAL_GROUP || group.questions.some(textOf),
  );
  return (
    <div className="flex flex-col gap-6 py-6">
      <header>
        <h2 className="font-semibold text-2xl">Review Your Profile</h2>
        <p className="mt-1 text-ink-faint">Click any answer to edit it.</p>
      </header>
      {groups.map((group) => (
        <section key={group.name} aria-label={group.name}>
          <h3 className="mb-2 font-medium text-ink-faint text-xs uppercase tracking-wide">{group.name}</h3>
          <ul className="divide-y divide-line rounded-lg border border-line bg-panel">
            {group.questions.map((question) => (
              <li key={question.id}>
                <button
                  type="button"
                  onClick={() => onOpen(questions.indexOf(question))}
                  className="w-full px-5 py-3 text-left hover:bg-raised"
                >
                  <span className="block text-ink-faint text-sm">{question.prompt}</span>
                  <span className="mt-0.5 block whitespace-pre-wrap break-words">
                    {textOf(question) || <i className="text-ink-faint">Not answered</i>}
                  </span>
                </button>
              </li>
            ))}
          </ul>
        </section>
      ))}
      <footer className="flex justify-between">
        <Button onClick={onBack}>Back</Button>
        <ApplyButton isSaving={profile.isSaving} onClick={onApply} />
      </footer>
    </div>
  );
}

/**
 * Disabled while a save runs, so that a second click cannot start another.
 */
export function ApplyButton({ isSaving, onClick }: { isSaving: boolean; onClick: () => void }) {
  return (
    <Button look="primary" disabled={isSaving} onClick={onClick}>
      {isSaving ? 'Saving...' : 'Apply Updates'}
    </Button>
  );
}
