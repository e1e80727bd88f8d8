/*
 * Lays out the stage in which the questions are answered: the folded brief and spokesperson, the
 * squares that lead to each question, and the card of the current one. Nothing is kept here: edits
 * go out through `change` and come back with the next `interview`. The card's key is the
 * question's id, so a move to another question mounts a new card, whose answer box takes the focus
 * again.
 */
import { TextArea } from '#lib/ui/field.js';
import { Notice } from '#lib/ui/notice.js';
import { Fold } from './fold.js';
import { InterviewQuestionCard } from './interview-question-card.js';
import { QuestionSquares } from './question-squares.js';
import { SpeakerFields } from './speaker-fields.js';
import type { Interview } from './use-interview.js';

export function AnswersStep({ interview }: { interview: Interview }) {
  // `speaker` is the default of the whole interview; a question may override its name, its role or
  // both.
  const { brief, speaker, change, current, questions } = interview;
  return (
    <>
      <Notice tone="info">
        <strong className="text-ink">Your answers will be used VERBATIM as quotes</strong>
        <br />
        Write the way you'd want to be quoted — in your own voice, conversationally. The Refine phase will fix
        typos and grammar without changing what you said. Skip any question that doesn't fit.
      </Notice>
      <Fold title="Brief & Spokesperson" note="(adjust if needed before regenerating)">
        <TextArea
          label="Brief"
          rows={3}
          maxLength={5000}
          value={brief}
          onChange={({ target }) => change({ brief: target.value })}
        />
        <SpeakerFields
          title="Spokesperson"
          speaker={speaker}
          placeholders={{ name: 'e.g. Your Name', role: 'e.g. Your Company' }}
          onChange={(changed) => change({ speaker: changed })}
        />
      </Fold>
      <QuestionSquares interview={interview} />
      {/* Each question has an answer box of its own, with the cursor in it. */}
      <InterviewQuestionCard key={questions[current]?.id} interview={interview} />
    </>
  );
}
