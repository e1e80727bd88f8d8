/*
 * Shows the current question, to be answered, restored after a skip or given a speaker of its own.
 * The card keeps no copy of anything: each edit goes to `changeQuestion` with the current
 * position. The interview's speaker shows through as placeholder and note wherever the question
 * has none, for name and role separately. The whole card is a fieldset, locked while questions are
 * generated or the piece is created.
 */
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { TextArea } from '#lib/ui/field.js';
import { Fold } from './fold.js';
import type { Speaker } from './questions.js';
import { SpeakerFields } from './speaker-fields.js';
import type { Interview } from './use-interview.js';

export function InterviewQuestionCard({ interview }: { interview: Interview }) {
  const { questions, current, speaker, changeQuestion, isGenerating, isCreating } = interview;
  const question = questions[current];
  // An empty list or a position past its end has no question to show.
  if (!question) return null;
  const { text, answer, isSkipped } = question;
  // Edits are partial, so typing sends the answer alone and leaves the skip mark and the speaker
  // out of it.
  const change = (changes: Partial<typeof question>) => changeQuestion(current, changes);
  // Made from the question's own speaker alone, so an empty string means that nothing is
  // overridden. With just the role 'Pilot' the fold is titled 'Attributed to: Pilot', and the name
  // is taken from the interview's speaker when the quotations are built.
  const override = joinSpeaker(question.speaker);
  return (
    <fieldset
      disabled={isGenerating || isCreating}
      className={classNames(
        'flex flex-col gap-3 rounded-lg border border-line p-4',
        isSkipped && 'opacity-70',
      )}
    >
      <div className="flex min-h-7 items-center justify-between gap-3">
        <p className="text-ink-faint text-xs">
          Question {current + 1} of {questions.length}
          {isSkipped && ' (currently skipped)'}
        </p>
        {isSkipped && (
          <Button
            size="small"
            title="Restore this question — I want to answer it after all"
            onClick={() => change({ isSkipped: false })}
          >
            Restore
          </Button>
        )}
      </div>
      <p className="break-words font-medium text-base">{text}</p>
      {isSkipped ? (
        <p className="text-ink-faint text-sm">
          This question is marked skipped — it won't appear as a quote in the release. Click Restore above to
          answer it, or Next to move on.
        </p>
      ) : (
        <>
          <TextArea
            autoFocus
            label="Your answer"
            isLabelHidden
            rows={5}
            maxLength={5000}
            placeholder="Your answer — used verbatim as a quote. Write the way you'd want to be quoted."
            value={answer}
            onChange={({ target }) => change({ answer: target.value })}
          />
          <Fold
            title={override ? `Attributed to: ${override}` : 'Override spokesperson for this question'}
            note={
              override ? '(click to edit override)' : `(default: ${joinSpeaker(speaker) || '— none set —'})`
            }
          >
            <SpeakerFields
              hint="Leave either field blank to use the session default for that field. Useful when a single release quotes multiple execs."
              speaker={question.speaker}
              placeholders={{
                name: `(default: ${speaker.name.trim() || 'unset'})`,
                role: `(default: ${speaker.role.trim() || 'unset'})`,
              }}
              onChange={(changed) => change({ speaker: changed })}
            />
          </Fold>
        </>
      )}
    </fieldset>
  );
}

/**
 * Blank parts are dropped before joining, so no comma is left over: ' Ines ' and 'Founder' give
 * 'Ines, Founder', '' and 'Pilot' give 'Pilot', and two blanks give ''.
 */
function joinSpeaker({ name, role }: Speaker): string {
  return [name.trim(), role.trim()].filter(Boolean).join(', ');
}
