import { useState } from 'react';
import { TextField } from './field.js';

type NumberFieldProps = {
  label: string;
  hint?: string;
  range: { min: number; max: number; step?: number };
  value: number;
  /** Makes a valid number of whatever was typed. Without it, the nearest whole number of the range is taken. */
  parse?: (text: string) => number;
  disabled?: boolean;
  onCommit: (value: number) => void;
};

/** Shows what is typed, and hands it on once the user presses Enter or leaves the field: "1" on the way to "12" is no answer. */
export function NumberField({
  label,
  hint,
  range,
  value,
  parse = (text) => readWhole(text, range) ?? value,
  disabled,
  onCommit,
}: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);

  const commit = () => {
    if (typed === null) return;
    setTyped(null);
    const next = parse(typed);
    if (next !== value) onCommit(next);
  };

  return (
    <TextField
      type="number"
      label={label}
      hint={hint}
      {...range}
      disabled={disabled}
      value={typed ?? value}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={commit}
      onKeyDown={(event) => event.key === 'Enter' && commit()}
    />
  );
}

function readWhole(text: string, { min, max }: { min: number; max: number }): number | null {
  const number = Math.round(Number(text));
  return text.trim() && Number.isFinite(number) ? Math.min(max, Math.max(min, number)) : null;
}
