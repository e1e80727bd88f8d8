import { useState } from 'react';
import { Button } from '../../../../lib/ui/button.js';
import { Dialog } from '../../../../lib/ui/dialog.js';
import { Notice } from '../../../../lib/ui/notice.js';
import { describeFailure } from '../describe-failure.js';
import { CheckInControl } from './check-in-control.js';
import type { CheckInField, CheckInValues } from './check-in-field.js';
import { sendCheckIn } from './send-check-in.js';

/** More stand in two columns. */
const SHORT_FORM_FIELDS = 6;

type CheckInDialogProps = {
  fields: CheckInField[];
  saveLabel: string;
  isOpen: boolean;
  onClose: () => void;
  onSaved: () => void;
};

/** Asks how things are today. What was filled in stays for as long as the node is on the screen. */
export function CheckInDialog({ fields, saveLabel, isOpen, onClose, onSaved }: CheckInDialogProps) {
  const [values, setValues] = useState(() => readStartValues(fields));
  const [isSaving, setIsSaving] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const isLong = fields.length > SHORT_FORM_FIELDS;

  async function save(): Promise<void> {
    setIsSaving(true);
    setProblem(null);
    try {
      await sendCheckIn(fields, values);
      onClose();
      onSaved();
    } catch (error) {
      setProblem(describeFailure('Check-in failed', error));
    }
    setIsSaving(false);
  }

  return (
    <Dialog
      isOpen={isOpen}
      onClose={onClose}
      title="Quick Check-in"
      width={isLong ? 'normal' : 'small'}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" disabled={isSaving} onClick={() => void save()}>
            {saveLabel}
          </Button>
        </>
      }
    >
      <div className={isLong ? 'grid grid-cols-2 gap-4' : 'flex flex-col gap-4'}>
        {fields.map((field) => (
          <CheckInControl
            key={field.name}
            field={field}
            value={values[field.name] ?? ''}
            onChange={(value) => setValues({ ...values, [field.name]: value })}
          />
        ))}
        {problem && (
          <div className="col-span-full">
            <Notice tone="bad">{problem}</Notice>
          </div>
        )}
      </div>
    </Dialog>
  );
}

function readStartValues(fields: CheckInField[]): CheckInValues {
  return Object.fromEntries(
    fields.map((field) => {
      if (field.kind === 'choice') return [field.name, field.start];
      return [field.name, field.kind === 'yes-no' ? false : ''];
    }),
  );
}
