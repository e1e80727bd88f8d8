/*
 * Puts one of three steps into a side panel: start, answer or review. Which one shows follows from
 * the interview's state alone, so the steps change it through the shared `interview` object and
 * never call each other. Below them stands the list of questions answered since the panel was
 * opened.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { SidePanel } from '#lib/ui/side-panel.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { InterviewAnswer } from './interview-answer.js';
import { InterviewReview } from './interview-review.js';
import { InterviewStart } from './interview-start.js';
import { useTimelineInterview } from './use-timeline-interview.js';

/**
 * Longest question, in characters, that the session list is to show before it is cut.
 */
const LONGEST_QUESTION = 90;

/** Fills the timeline by conversation, with the timeline in sight. */
export function TimelineInterviewDialog({ onClose }: { onClose: () => void }) {
  const interview = useTimelineInterview();
  // The proposal is looked at first, because the question stays set during the review. The answer
  // form is keyed by its question, so a new question mounts a new form and focuses its field
  // again.
  const { question, proposal, history } = interview;
  // After two added events the title reads "Timeline interview · 2 answered"; before the first
  // there is no count.
  const answered = history.length > 0 ? ` · ${history.length} answered` : '';
  return (
    <SidePanel title={`Timeline interview${answered}`} onClose={() => interview.close(onClose)}>
      <div className="flex flex-col gap-8">
        {proposal ? (
          <InterviewReview interview={interview} proposal={proposal} />
        ) : question ? (
          <InterviewAnswer key={question} interview={interview} question={question} />
        ) : (
          <InterviewStart interview={interview} />
        )}
        {history.length > 0 && (
          <Captioned title="This session">
            <ul className="flex flex-col gap-1.5 text-ink-faint text-sm">
              {history.map((entry, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows
                <li key={index}>Q: {shortenText(entry.question, LONGEST_QUESTION, '...')}</li>
              ))}
            </ul>
          </Captioned>
        )}
      </div>
    </SidePanel>
  );
}
