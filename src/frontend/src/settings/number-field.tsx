import { useState } from 'react';
import { TextField } from '../lib/ui/field.js';

type NumberFieldProps = {
  label: string;
  hint: string;
  range: { min: number; max: number; step: number };
  value: number;
  /** Makes a valid number of whatever was typed. */
  parse: (text: string) => number;
  disabled: boolean;
  onCommit: (value: number) => void;
};

/** Shows what is typed, and hands it on once the user leaves the field. */
export function NumberField({ label, hint, range, value, parse, disabled, onCommit }: NumberFieldProps) {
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
    />
  );
}
