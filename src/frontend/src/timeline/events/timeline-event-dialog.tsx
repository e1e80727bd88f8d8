/*
 * Adds a timeline event, or edits the one that is given, in a form dialog. The form starts from
 * the newest version of the event, or from empty text and this year, and holds what is typed.
 * Saving turns its values into a payload for saveTimelineEvent, which creates or changes depending
 * on whether an event came in.
 */
import { useForm } from '#lib/forms/use-form.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import { readPartialDate } from '#lib/ui/partial-date.js';
import type { TimelineEvent } from '#shared/profile/timeline.js';
import { useNewestEvent } from '../use-timeline.js';
import { EventDateField, readEventDate } from './event-date-field.js';
import { saveTimelineEvent } from './save-timeline-event.js';

type TimelineEventDialogProps = {
  /** Missing for a new one. */
  event?: TimelineEvent;
  onClose: () => void;
};

export function TimelineEventDialog({ event, onClose }: TimelineEventDialogProps) {
  const thisYear = String(new Date().getFullYear());
  // Only the stored values come from the newest version. The form's name and the save keep the
  // event that was passed in, since saveTimelineEvent looks up its newest id itself.
  const newest = useNewestEvent(event);
  const form = useForm({
    name: `event/${event?.id ?? ''}`,
    stored: {
      content: newest?.content ?? '',
      date: readPartialDate(newest?.eventDate ?? thisYear, newest?.eventPrecision ?? 'year'),
      referenceUrl: newest?.referenceUrl ?? '',
    },
  });
  const { content, date, referenceUrl } = form.values;
  // Null while the date is incomplete or too far ahead, which also blocks saving.
  const eventDate = readEventDate(date);

  const save = (changes: Partial<typeof form.values>) => {
    // A new one needs all of it.
    const isSent = (field: keyof typeof changes) => !event || field in changes;
    // Spreading false adds nothing, so an edit of the link alone sends only referenceUrl. An
    // emptied link goes out as null, and a date takes its precision along.
    const payload = {
      ...(isSent('content') && { content: content.trim() }),
      ...(isSent('date') && eventDate && { eventDate, eventPrecision: date.precision }),
      ...(isSent('referenceUrl') && { referenceUrl: referenceUrl.trim() || null }),
    };
    return saveTimelineEvent(payload, event);
  };

  return (
    <FormDialog
      form={form}
      title={event ? 'Edit event' : 'Add event'}
      saveLabel={event ? 'Save changes' : 'Add event'}
      savingLabel="Saving…"
      canSave={content.trim() !== '' && eventDate !== null}
      failure="Save failed"
      onSave={save}
      onClose={onClose}
    >
      <TextArea
        label="Content"
        rows={3}
        placeholder="e.g., Moved to Oregon"
        value={content}
        onChange={({ target }) => form.change({ content: target.value })}
      />
      <EventDateField label="Date" value={date} onChange={(typed) => form.change({ date: typed })} />
      <TextField
        label="Reference link (optional)"
        inputMode="url"
        placeholder="example.com/article"
        value={referenceUrl}
        onChange={({ target }) => form.change({ referenceUrl: target.value })}
      />
    </FormDialog>
  );
}
