/*
 * Picks the control that suits the type of an argument: checkbox, select, text area or, for
 * everything else, a one-line field. The value belongs to the parent; each edit goes up through
 * onChange.
 */
import type { KeyboardEvent } from 'react';
import { Checkbox } from '#lib/ui/checkbox.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import type { InputField } from './read-custom-node.js';

type CustomNodeInputFieldProps = {
  field: InputField;
  value: unknown;
  onChange: (value: unknown) => void;
};

/** One argument of the node's tool. Keys that are pressed in it do nothing to the canvas. */
export function CustomNodeInputField({ field, value, onChange }: CustomNodeInputFieldProps) {
  const { type, placeholder, options, isRequired } = field;
  const label = isRequired ? `${field.label} *` : field.label;
  if (type === 'boolean') {
    // Any text that is not empty counts as checked, even "false".
    return <Checkbox label={label} isChecked={Boolean(value)} onChange={onChange} className="nodrag" />;
  }
  if (type === 'select') {
    // A missing value becomes an empty text, which matches the added "Select…" entry.
    return (
      <Select
        label={label}
        value={String(value ?? '')}
        options={[{ value: '', label: 'Select…' }, ...options]}
        onChange={onChange}
        className="nodrag"
      />
    );
  }
  // Shared by both text controls, so that typing, dragging and scrolling behave alike in them.
  const text = {
    label,
    placeholder,
    value: String(value ?? ''),
    className: 'nodrag nopan nowheel',
    onKeyDown: (event: KeyboardEvent) => event.stopPropagation(),
  };
  if (type === 'textarea') {
    return <TextArea {...text} rows={3} onChange={({ target }) => onChange(target.value)} />;
  }
  // A number is handed on as text, "12" and not 12. The input mode only suggests a keyboard and
  // refuses no letters.
  return (
    <TextField
      {...text}
      inputMode={type === 'number' ? 'decimal' : undefined}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
