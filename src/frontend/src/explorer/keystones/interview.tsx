/*
 * Shows a question from a model, takes the user's answer and shows the keystone that was proposed
 * from it. Question, answer and both errands live in `useInterview`; this component itself keeps
 * only whether a question was asked for since it was mounted.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { TextArea } from '#lib/ui/field.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import { useInterview } from './use-interview.js';

export function Interview() {
  const { question, answer, proposal, asking, proposing, status, setAnswer, ask, submit } = useInterview();
  // Who comes back to a question has not come for it.
  const [isAsked, setIsAsked] = useState(false);
  // Asking and proposing exclude each other: while one runs, both buttons are disabled, and the
  // stop buttons are given the errand they belong to.
  const isBusy = asking.isRunning || proposing.isRunning;
  return (
    <Card
      title="Let a model ask you"
      description="It looks for what is not known of you yet, and makes a keystone of your answer."
    >
      {question && (
        <form
          className="flex flex-col items-start gap-3"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            submit();
          }}
        >
          <TextArea
            label={toPreview(question)}
            autoFocus={isAsked}
            rows={3}
            value={answer}
            onChange={(event) => setAnswer(event.target.value)}
            className="w-full"
          />
          <Button type="submit" disabled={isBusy || !answer.trim()}>
            Propose a keystone
          </Button>
        </form>
      )}
      {proposal && <p className="mt-3 break-words border-sun border-l-2 pl-3">{proposal.content}</p>}
      <p role="status" className="mt-3 text-ink-soft text-sm empty:hidden">
        {status}
      </p>
      <div className="not-first:mt-3 flex items-center gap-2">
        <Button
          disabled={isBusy}
          onClick={() => {
            // Set before asking, because `autoFocus` takes effect only when the field is mounted,
            // which happens once the first question arrives.
            setIsAsked(true);
            void ask();
          }}
        >
          {question ? 'Next question' : 'Ask me a question'}
        </Button>
        <StopButton errand={asking} size="normal" />
        <StopButton errand={proposing} size="normal" />
      </div>
    </Card>
  );
}
