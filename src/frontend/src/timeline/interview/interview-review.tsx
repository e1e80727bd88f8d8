/*
 * Shows the distilled text for editing, with the question and the original answer for comparison,
 * and then adds it to the timeline or goes back to the answer. The edited text lives in the
 * interview's state, while question, date and precision are read from the proposal and cannot be
 * changed here.
 */
import type { FormEvent } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import type { InterviewEvent } from '#shared/profile/timeline.js';
import { InterviewQuestion } from './interview-question.js';
import { LEAST_LENGTH, type TimelineInterview } from './use-timeline-interview.js';

type InterviewReviewProps = { interview: TimelineInterview; proposal: InterviewEvent['proposal'] };

/** What the model has made of an answer, for the user to mend before it is kept. */
export function InterviewReview({ interview, proposal }: InterviewReviewProps) {
  const { busyLabel, distilled, setDistilled, add, revise } = interview;
  const { question, originalAnswer, eventDate, eventPrecision } = proposal;
  const isBusy = busyLabel !== null;
  // What is measured is also what is sent: `add` gets the trimmed text, not the raw field.
  const content = distilled.trim();
  // The same least length as for an answer, counted without outer white space: " ab " counts as 2
  // and cannot be added, "abc" can.
  const canAdd = content.length >= LEAST_LENGTH;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Guards against a second submit while the first is on its way, which could add the event
    // twice.
    if (canAdd && !isBusy) void add(content);
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-5">
      <InterviewQuestion question={question} />
      <details className="text-ink-faint text-sm">
        <summary className="cursor-pointer hover:text-ink">Original answer</summary>
        <p className="mt-1.5 whitespace-pre-wrap break-words text-ink-soft">"{originalAnswer}"</p>
      </details>
      <TextArea
        label="Distilled content · editable"
        autoFocus
        rows={3}
        hint={`${eventDate} · ${eventPrecision[0]!.toUpperCase()}${eventPrecision.slice(1)} precision`}
        value={distilled}
        disabled={isBusy}
        onChange={({ target }) => setDistilled(target.value)}
      />
      <div className="flex gap-2">
        <Button look="primary" type="submit" isBusy={isBusy} disabled={!canAdd}>
          {busyLabel ?? 'Add & continue'}
        </Button>
        <Button look="quiet" disabled={isBusy} onClick={revise}>
          Revise
        </Button>
      </div>
    </form>
  );
}
