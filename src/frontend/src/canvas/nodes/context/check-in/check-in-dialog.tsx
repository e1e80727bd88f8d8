import { useState } from 'react';
import type { JsonRecord } from '../../../../../../shared/unknown-values.js';
import { Button } from '../../../../lib/ui/button.js';
import { Dialog } from '../../../../lib/ui/dialog.js';
import { useAttempts } from '../../../../lib/use-attempts.js';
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
  isOpen: boolean;
  onClose: () => void;
  onSaved: () => void;
};

/** Asks how things are today. What was filled in stays until it is saved. */
export function CheckInDialog({ fields, saveLabel, stored, isOpen, onClose, onSaved }: CheckInDialogProps) {
  const [values, setValues] = useState<CheckInValues>({});
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);
  const isLong = fields.length > SHORT_FORM_FIELDS;

  async function save(): Promise<void> {
    const work = () => sendCheckIn(fields, values).then(onSaved);
    if (!(await attempt('Check-in failed: {status}', work))) return;
    setValues({});
    onClose();
  }

  return (
    <Dialog
      isOpen={isOpen}
      onClose={onClose}
      title="Quick Check-in"
      width={isLong ? 'normal' : 'small'}
      failure={problem}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button
            look="primary"
            disabled={isRunning() || Object.keys(values).length === 0}
            onClick={() => void save()}
          >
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
            value={values[field.name] ?? readStored(field, stored)}
            onChange={(value) => setValues({ ...values, [field.name]: value })}
          />
        ))}
      </div>
    </Dialog>
  );
}

function readStored({ kind, name }: CheckInField, stored: JsonRecord): string | boolean {
  if (kind === 'yes-no') return stored[name] === true;
  return kind === 'choice' ? textIn(stored[name]) : '';
}
