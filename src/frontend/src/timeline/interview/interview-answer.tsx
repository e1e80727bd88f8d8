/*
 * Shows the current question with a field for the answer and one for its date, and hands both on
 * to be distilled. It keeps no state: what is typed goes straight into the interview, and the
 * model's proposal comes back the same way, whereupon the dialog shows the review instead.
 */
import type { FormEvent } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { EventDateField } from '../events/event-date-field.js';
import { InterviewQuestion } from './interview-question.js';
import type { TimelineInterview } from './use-timeline-interview.js';

type InterviewAnswerProps = { interview: TimelineInterview; question: string };

export function InterviewAnswer({ interview, question }: InterviewAnswerProps) {
  const { answer, setAnswer, date, setDate, busyLabel, canSubmit, distill, skip } = interview;
  // `busyLabel` is null just when no request of the interview runs. While it is set, the fields
  // and Skip are locked, so the answer cannot change under a request that already carries it.
  const isBusy = busyLabel !== null;
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // The check is repeated here because a form can also be submitted from the keyboard. The
    // promise is let go, as the outcome arrives through the interview's state.
    if (canSubmit && !isBusy) void distill();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-5">
      <InterviewQuestion question={question} />
      <TextArea
        label="Your answer"
        autoFocus
        rows={5}
        placeholder="Answer in your own words..."
        value={answer}
        disabled={isBusy}
        onChange={({ target }) => setAnswer(target.value)}
      />
      <div className="flex flex-col gap-2">
        <p className="font-medium text-ink-soft text-sm">When did this happen?</p>
        <EventDateField label="When did this happen?" value={date} disabled={isBusy} onChange={setDate} />
        <p className="text-ink-faint text-xs">Year is required; month and day are optional.</p>
      </div>
      <div className="flex gap-2">
        <Button look="primary" type="submit" isBusy={isBusy} disabled={!canSubmit}>
          {busyLabel ?? 'Submit'}
        </Button>
        <StopButton errand={interview.distilling} size="normal" />
        <Button look="quiet" disabled={isBusy} onClick={skip}>
          Skip
        </Button>
      </div>
    </form>
  );
}
