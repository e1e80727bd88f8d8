import { Checkbox } from '../../../../lib/ui/checkbox.js';
import { TextArea, TextField } from '../../../../lib/ui/field.js';
import { Select } from '../../../../lib/ui/select.js';
import type { CheckInField } from './check-in-field.js';

type CheckInControlProps = {
  field: CheckInField;
  value: string | boolean;
  onChange: (value: string | boolean) => void;
};

export function CheckInControl({ field, value, onChange }: CheckInControlProps) {
  const { label, placeholder } = field;
  const text = String(value);
  if (field.kind === 'yes-no')
    return <Checkbox label={label} isChecked={value === true} onChange={onChange} />;
  if (field.kind === 'choice') {
    return <Select label={label} value={text} options={field.choices} onChange={onChange} />;
  }
  if (field.kind === 'list' && field.separator === '\n') {
    return (
      <TextArea label={label} rows={2} value={text} onChange={(event) => onChange(event.target.value)} />
    );
  }
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      value={text}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}
