import { type FormEvent, useState } from 'react';
import type { TimelineProposal } from '../../../../shared/timeline.js';
import { Button } from '../../lib/ui/button.js';
import { TextArea } from '../../lib/ui/field.js';
import { readPartialDate } from '../../lib/ui/partial-date.js';
import { EventDateField, readEventDate } from '../events/event-date-field.js';
import type { ProposalEdits } from './use-proposal-decisions.js';

type ProposalEditorProps = {
  proposal: TimelineProposal;
  isBusy: boolean;
  onCancel: () => void;
  onSave: (edits: ProposalEdits) => void;
};

/** Corrects a proposal on its way to the timeline. It stays open until the server has taken it. */
export function ProposalEditor({ proposal, isBusy, onCancel, onSave }: ProposalEditorProps) {
  const [content, setContent] = useState(proposal.content);
  const [date, setDate] = useState(() => readPartialDate(proposal.eventDate, proposal.eventPrecision));
  const eventDate = readEventDate(date);
  const canSave = content.trim() !== '' && eventDate !== null;
  const save = (event: FormEvent) => {
    event.preventDefault();
    if (canSave && !isBusy) onSave({ content, eventDate, eventPrecision: date.precision });
  };
  return (
    <form
      aria-label="Edit proposal"
      onSubmit={save}
      className="flex flex-col gap-3 rounded-lg border border-line-strong bg-panel p-4"
    >
      <TextArea
        label="Event"
        isLabelHidden
        autoFocus
        rows={3}
        value={content}
        disabled={isBusy}
        onChange={({ target }) => setContent(target.value)}
      />
      <EventDateField label="Date" value={date} disabled={isBusy} onChange={setDate} />
      <div className="flex gap-2">
        <Button size="small" look="quiet" disabled={isBusy} onClick={onCancel}>
          Cancel
        </Button>
        <Button size="small" type="submit" disabled={!canSave || isBusy}>
          Save & Accept
        </Button>
      </div>
    </form>
  );
}
