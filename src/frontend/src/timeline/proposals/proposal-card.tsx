/*
 * Shows one proposed event with its date, precision, confidence and, where given, the model's
 * reason and the memory behind it. It decides nothing itself: the three buttons call back to the
 * panel, which accepts, rejects or swaps the card for an editor.
 */
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Dot } from '#lib/ui/dot.js';
import { plainMemory } from '#lib/words/readable-memory.js';
import type { TimelineProposal } from '#shared/profile/timeline.js';
import { formatEventDate } from '../event-date.js';

type ProposalCardProps = {
  proposal: TimelineProposal;
  /**
   * Locks all three buttons together, so that no second decision can be made while one is on its
   * way.
   */
  isBusy: boolean;
  onAccept: () => void;
  onEdit: () => void;
  onReject: () => void;
};

export function ProposalCard({ proposal, isBusy, onAccept, onEdit, onReject }: ProposalCardProps) {
  // The confidence is a fraction from which both dot and percentage are made. From 0.7 the dot is
  // `good`, from 0.5 `sun`, below that `neutral`. The dot goes by the exact value and the text by
  // the rounded one: 0.697 reads "70% sure" with a `sun` dot. An empty rationale or source memory
  // leaves out its whole block.
  const { content, eventDate, eventPrecision, eventConfidence, rationale, sourceMemoryContent } = proposal;
  return (
    <Card label={content} className="flex flex-col gap-2.5 p-4!">
      <p className="break-words">{content}</p>
      <p className="flex items-center gap-2 text-ink-faint text-sm">
        <span className="text-ink-soft">{formatEventDate(eventDate, eventPrecision)}</span>
        <span className="uppercase">
          <Badge>{eventPrecision}</Badge>
        </span>
        <span title="How sure the model is" className="ml-auto flex items-center gap-1.5 tabular-nums">
          <Dot tone={eventConfidence >= 0.7 ? 'good' : eventConfidence >= 0.5 ? 'sun' : 'neutral'} />
          {Math.round(eventConfidence * 100)}% sure
        </span>
      </p>
      {rationale && <p className="break-words text-ink-faint text-sm italic">"{rationale}"</p>}
      {sourceMemoryContent && (
        <details className="text-ink-faint text-sm">
          <summary className="cursor-pointer hover:text-ink">Source memory</summary>
          <p className="mt-1.5 max-h-48 overflow-y-auto whitespace-pre-wrap break-words rounded-md bg-ground px-3 py-2 text-ink-soft">
            {plainMemory({ content: sourceMemoryContent })}
          </p>
        </details>
      )}
      <div className="flex gap-2 pt-1">
        <Button size="small" disabled={isBusy} onClick={onAccept}>
          Accept
        </Button>
        <Button size="small" look="quiet" disabled={isBusy} onClick={onEdit}>
          Edit
        </Button>
        <Button size="small" look="quiet" disabled={isBusy} onClick={onReject}>
          Reject
        </Button>
      </div>
    </Card>
  );
}
