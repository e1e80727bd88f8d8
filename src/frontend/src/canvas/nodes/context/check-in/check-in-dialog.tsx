import { useForm } from '#lib/forms/use-form.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { textIn } from '../../../graph/node-fields.js';
import { CheckInControl } from './check-in-control.js';
import type { CheckInField, CheckInValues } from './check-in-field.js';
import { sendCheckIn } from './send-check-in.js';

/** More stand in two columns. */
const SHORT_FORM_FIELDS = 6;

type CheckInDialogProps = {
  fields: CheckInField[];
  saveLabel: string;
  /** What the profile holds. Choices show it; texts are asked for anew each time. */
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

function readStored({ kind, name }: CheckInField, stored: JsonRecord): string | boolean {
  if (kind === 'yes-no') return stored[name] === true;
  return kind === 'choice' ? textIn(stored[name]) : '';
}
