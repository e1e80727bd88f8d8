/*
 * Leads through the questions and ends in the creation of the press release. Back, Next and Skip
 * move `current` in the shared interview, and on the last question Next gives way to the create
 * button. While questions are being generated, a stop button stands in the place of Cancel; during
 * that and during creation the steps are locked.
 */
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { isAnswered } from './questions.js';
import type { Interview } from './use-interview.js';

const REGENERATE_HINT =
  'Throw out these questions and generate a fresh set (your answers to existing-position questions will be preserved)';

/** The way through the questions, up to the press release. */
export function InterviewFooter({ interview, onCancel }: { interview: Interview; onCancel: () => void }) {
  const { questions, current, change, changeQuestion, generation, isGenerating, isCreating } = interview;
  const question = questions[current];
  // Positions count from 0, so of 4 questions the one at 3 is last. With `>=`, a position past the
  // end counts as last too, and so does 0 in an empty list (0 >= -1), which keeps Next from
  // leading further out.
  const isLast = current >= questions.length - 1;
  const isBusy = isGenerating || isCreating;

  // Skipping also empties the answer, so a question restored later starts with an empty box. On
  // the last question the position stays, as there is none to move to.
  const skip = () => {
    changeQuestion(current, { isSkipped: true, answer: '' });
    if (!isLast) change({ current: current + 1 });
  };

  return (
    <>
      {isGenerating ? (
        <StopButton errand={generation} size="normal" />
      ) : (
        <Button look="quiet" disabled={isBusy} onClick={onCancel}>
          Cancel
        </Button>
      )}
      <Button
        look="quiet"
        className="mr-auto"
        title={REGENERATE_HINT}
        isBusy={isGenerating}
        disabled={isBusy}
        onClick={() => void interview.generateQuestions()}
      >
        {isGenerating ? 'Generating…' : 'Regenerate'}
      </Button>
      <Button disabled={isBusy || current === 0} onClick={() => change({ current: current - 1 })}>
        ← Back
      </Button>
      <Button
        title={question?.isSkipped ? 'Already skipped' : "Skip this question (won't appear as a quote)"}
        disabled={isBusy || question?.isSkipped}
        onClick={skip}
      >
        Skip
      </Button>
      {isLast ? (
        <CreateButton interview={interview} />
      ) : (
        <Button
          look="primary"
          disabled={isBusy}
          title={
            question?.answer.trim()
              ? 'Save answer + go to next question'
              : 'Go to next question (answer not required to advance)'
          }
          onClick={() => change({ current: current + 1 })}
        >
          Next →
        </Button>
      )}
    </>
  );
}

/**
 * One answered question anywhere in the list is enough, not necessarily the one on screen. Skipped
 * questions and answers of mere blanks do not count: of '', '  ' and 'Yes', the third alone makes
 * the button ready.
 */
function CreateButton({ interview }: { interview: Interview }) {
  const { questions, isCreating, isGenerating, createPressRelease } = interview;
  const isReady = questions.some(isAnswered);
  return (
    <Button
      look="primary"
      isBusy={isCreating}
      disabled={!isReady || isGenerating}
      title={
        isReady
          ? 'Create the press release piece'
          : 'Answer this question (or skip and have at least one other answered) to create the piece'
      }
      onClick={() => void createPressRelease()}
    >
      {isCreating ? 'Creating…' : 'Create Press Release'}
    </Button>
  );
}
