import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import type { GuidedQuestion } from '#shared/profile/guided-profile.js';
import { AnswerLength, isTooLong } from './answer-length.js';
import { toAnswerText } from './guided-answers.js';
import { ApplyButton } from './guided-review.js';
import { groupQuestions, OPTIONAL_GROUP } from './question-groups.js';
import type { GuidedProfile } from './use-guided-profile.js';

type GuidedOverviewProps = {
  profile: GuidedProfile;
  questions: GuidedQuestion[];
  onCancel: () => void;
  onApply: () => void;
};

/** All questions at once. Lists are written as one text, with semicolons between the items. */
export function GuidedOverview({ profile, questions, onCancel, onApply }: GuidedOverviewProps) {
  return (
    <div className="flex flex-col gap-6 py-6">
      <p className="text-ink-soft">
        {profile.isPrefilled
          ? 'Pre-filled from your existing profile. Review and adjust as needed.'
          : 'Answer the questions below to build your profile.'}
      </p>
      {groupQuestions(questions).map((group) => (
        <section key={group.name} aria-label={group.name} className="flex flex-col gap-3">
          <h2 className="font-semibold text-base">
            {group.name}
            {group.name === OPTIONAL_GROUP && <span className="ml-2 text-ink-faint text-sm">Optional</span>}
          </h2>
          {group.questions.map((question) => (
            <QuestionCard
              key={question.id}
              question={question}
              text={toAnswerText(profile.answerOf(question.id))}
              onChange={(text) => profile.changeAnswer(question.id, text)}
            />
          ))}
        </section>
      ))}
      <footer className="stays-below -mx-8 flex justify-end gap-2 border-line border-t bg-ground px-8 py-4">
        <Button onClick={onCancel}>Cancel</Button>
        <ApplyButton isSaving={profile.isSaving} onClick={onApply} />
      </footer>
    </div>
  );
}

type QuestionCardProps = { question: GuidedQuestion; text: string; onChange: (text: string) => void };

function QuestionCard({ question, text, onChange }: QuestionCardProps) {
  return (
    <div className="rounded-lg border border-line bg-panel p-4">
      <div className="mb-2 flex justify-between gap-4">
        <label htmlFor={`guided-${question.id}`} className="font-medium">
          {question.prompt}
        </label>
        <span className="text-ink-faint text-xs leading-5">
          {question.hint}
          {question.inputType === 'list' && ', or semicolons between them'}
        </span>
      </div>
      <textarea
        id={`guided-${question.id}`}
        rows={2}
        value={text}
        placeholder={question.placeholder}
        onChange={(event) => onChange(event.target.value)}
        className={classNames(
          'w-full resize-y rounded-md border bg-ground px-3 py-2 placeholder:text-ink-faint',
          isTooLong(text, question) ? 'border-sun' : 'border-line-strong hover:border-ink-faint',
        )}
      />
      <p className="text-right text-xs">
        <AnswerLength text={text} question={question} />
      </p>
    </div>
  );
}
