import { useState } from 'react';
import { TextField } from '#lib/ui/field.js';

type NumberFieldProps = { label: string; value: number; max: number; onChange: (value: number) => void };

/** A number from 1 on, taken as it is typed. What is no number yet stays in the field until the user leaves it. */
export function NumberField({ label, value, max, onChange }: NumberFieldProps) {
  const [text, setText] = useState<string | null>(null);

  function type(typed: string): void {
    setText(typed);
    const number = Number.parseInt(typed, 10);
    if (!Number.isNaN(number)) onChange(Math.min(Math.max(number, 1), max));
  }

  return (
    <TextField
      type="number"
      label={label}
      isLabelHidden
      className="w-20"
      min={1}
      max={max}
      value={text ?? value}
      onChange={({ target }) => type(target.value)}
      onBlur={() => setText(null)}
    />
  );
}
