import { type FormEvent, useState } from 'react';
import type { TimelineEvent } from '../../../../shared/timeline.js';
import { Button } from '../../lib/ui/button.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { readPartialDate } from '../../lib/ui/partial-date.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { EventDateField, readEventDate } from './event-date-field.js';
import type { EventPayload } from './save-timeline-event.js';

type TimelineEventDialogProps = {
  /** Missing for a new one. */
  event?: TimelineEvent;
  /** Where it rejects, the dialog stays with what was typed. */
  onSave: (payload: EventPayload) => Promise<unknown>;
  onClose: () => void;
};

export function TimelineEventDialog({ event, onSave, onClose }: TimelineEventDialogProps) {
  const [content, setContent] = useState(event?.content ?? '');
  const [date, setDate] = useState(() =>
    readPartialDate(event?.eventDate ?? String(new Date().getFullYear()), event?.eventPrecision ?? 'year'),
  );
  const [referenceUrl, setReferenceUrl] = useState(event?.referenceUrl ?? '');
  const { attempt, isRunning } = useAttempts();
  const isSaving = isRunning();
  const eventDate = readEventDate(date);
  const canSave = content.trim() !== '' && eventDate !== null;

  const save = (submitted: FormEvent) => {
    submitted.preventDefault();
    if (!canSave) return;
    const payload = {
      content: content.trim(),
      eventDate,
      eventPrecision: date.precision,
      referenceUrl: referenceUrl.trim() || null,
    };
    void attempt('Save failed', () => onSave(payload));
  };

  return (
    <Dialog
      isOpen
      title={event ? 'Edit event' : 'Add event'}
      mustAnswer={isSaving}
      onClose={onClose}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            Cancel
          </Button>
          <Button look="primary" type="submit" form="timeline-event" isBusy={isSaving} disabled={!canSave}>
            {isSaving ? 'Saving…' : event ? 'Save changes' : 'Add event'}
          </Button>
        </>
      }
    >
      <form id="timeline-event" onSubmit={save} className="flex flex-col gap-4 py-1">
        <TextArea
          label="Content"
          rows={3}
          placeholder="e.g., Moved to Oregon"
          value={content}
          disabled={isSaving}
          onChange={({ target }) => setContent(target.value)}
        />
        <EventDateField label="Date" value={date} disabled={isSaving} onChange={setDate} />
        <TextField
          label="Reference link (optional)"
          inputMode="url"
          placeholder="example.com/article"
          value={referenceUrl}
          disabled={isSaving}
          onChange={({ target }) => setReferenceUrl(target.value)}
        />
      </form>
    </Dialog>
  );
}
