/*
 * Edits the text and date of a proposal and accepts it in the same step. The form starts from the
 * proposal and keeps its changes under `name`; saving passes them to `onSave` and waits for the
 * answer. Closing after a success is not done here: the draft is forgotten, and the owner decides
 * what is shown.
 */
import type { FormEvent } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import { readPartialDate } from '#lib/ui/partial-date.js';
import type { TimelineProposal } from '#shared/profile/timeline.js';
import { EventDateField, readEventDate } from '../events/event-date-field.js';
import type { ProposalEdits } from './use-proposal-decisions.js';

type ProposalEditorProps = {
  /**
   * Key of the draft. It has to differ between proposals and match the name the owner uses to open
   * the editor.
   */
  name: string;
  proposal: TimelineProposal;
  isBusy: boolean;
  onCancel: () => void;
  /** Gives whether the server has taken it. */
  onSave: (edits: ProposalEdits) => Promise<boolean>;
};

/** Corrects a proposal on its way to the timeline. It stays open until the server has taken it. */
export function ProposalEditor({ name, proposal, isBusy, onCancel, onSave }: ProposalEditorProps) {
  // The stored date and its precision are turned into the separate parts that the date field
  // edits; `readEventDate` puts them together again for saving.
  const form = useForm({
    name,
    stored: {
      content: proposal.content,
      date: readPartialDate(proposal.eventDate, proposal.eventPrecision),
    },
  });
  const { content, date } = form.values;
  const eventDate = readEventDate(date);
  // Text of white space alone does not count, nor does a date that cannot be read. The trim serves
  // this check only; the text is passed on as typed.
  const canSave = content.trim() !== '' && eventDate !== null;
  const save = async (event: FormEvent) => {
    event.preventDefault();
    // Repeats the button's condition, since a submit can also come from the keyboard.
    if (!canSave || isBusy) return;
    // The draft is dropped only when the server has taken the edits. After a failure it stays, and
    // the user can try again without typing anew.
    if (await onSave({ content, eventDate, eventPrecision: date.precision })) form.forget();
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
        onChange={({ target }) => form.change({ content: target.value })}
      />
      <EventDateField
        label="Date"
        value={date}
        disabled={isBusy}
        onChange={(typed) => form.change({ date: typed })}
      />
      <div className="flex gap-2">
        <Button size="small" look="quiet" disabled={isBusy} onClick={() => form.leave(onCancel)}>
          Cancel
        </Button>
        <Button size="small" type="submit" disabled={!canSave || isBusy}>
          Save & Accept
        </Button>
      </div>
    </form>
  );
}
