import { useForm } from '#lib/forms/use-form.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import { type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { CheckInControl } from './check-in-control.js';
import type { CheckInField, CheckInValues } from './check-in-field.js';
import { sendCheckIn } from './send-check-in.js';

/** More stand in two columns. */
const SHORT_FORM_FIELDS = 6;
/** The profile keeps these until there is something new to say. */
const ASKED_ANEW = ['deadline', 'recent_win'];

type CheckInDialogProps = {
  fields: CheckInField[];
  saveLabel: string;
  /** What the profile holds, for the user to change or to clear. */
  stored: JsonRecord;
  onClose: () => void;
  onSaved: () => void;
};

/** Asks how things are today. */
export function CheckInDialog({ fields, saveLabel, stored, onClose, onSaved }: CheckInDialogProps) {
  const form = useForm<CheckInValues>({
    name: 'check-in',
    stored: Object.fromEntries(fields.map((field) => [field.name, readStored(field, stored)])),
  });
  const isLong = fields.length > SHORT_FORM_FIELDS;
  return (
    <FormDialog
      form={form}
      title="Quick Check-in"
      width={isLong ? 'normal' : 'small'}
      saveLabel={saveLabel}
      canSave={form.isChanged}
      failure="Check-in failed: {status}"
      onSave={(changes) => sendCheckIn(fields, changes).then(onSaved)}
      onClose={onClose}
    >
      <div className={isLong ? 'grid grid-cols-2 gap-4' : 'flex flex-col gap-4'}>
        {fields.map((field) => (
          <CheckInControl
            key={field.name}
            field={field}
            value={form.values[field.name]!}
            onChange={(value) => form.change({ [field.name]: value })}
          />
        ))}
      </div>
    </FormDialog>
  );
}

function readStored(field: CheckInField, { [field.name]: value }: JsonRecord): string | boolean {
  if (field.kind === 'yes-no') return value === true;
  // What is over can only be taken out of a list that is shown.
  if (field.kind === 'list') return listOf(value).join(field.separator === ';' ? '; ' : '\n');
  return ASKED_ANEW.includes(field.name) ? '' : textOf(value);
}
