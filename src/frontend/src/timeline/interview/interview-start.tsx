/*
 * Explains the interview and offers the button that asks for a question. It is on view whenever
 * there is neither a question nor a proposal, which is also the case after a skip and in the pause
 * after an event was added.
 */
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import type { TimelineInterview } from './use-timeline-interview.js';

export function InterviewStart({ interview }: { interview: TimelineInterview }) {
  // True for any running request of the interview, not only for a question being asked.
  const isBusy = interview.busyLabel !== null;
  return (
    <div className="flex flex-col items-start gap-3 pt-2">
      <h3 className="font-semibold text-lg">Let's fill in your timeline.</h3>
      <p className="text-ink-soft">
        An AI will ask you open questions about life events. You answer in your own words with a date, and it
        distills the answer into a clean timeline entry you can review.
      </p>
      <div className="mt-2 flex gap-2">
        <Button look="primary" isBusy={isBusy} onClick={interview.ask}>
          {isBusy ? 'Thinking...' : 'Ask first question'}
        </Button>
        <StopButton errand={interview.asking} size="normal" />
      </div>
    </div>
  );
}
