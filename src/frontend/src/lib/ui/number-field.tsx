import { type KeyboardEvent, useState } from 'react';
import { type NumberRange, readInRange } from '../words/read-typed-number.js';
import { TextField } from './field.js';

type NumberFieldProps<Value extends number | null> = {
  label: string;
  hint?: string;
  isLabelHidden?: boolean;
  className?: string;
  placeholder?: string;
  range: NumberRange;
  value: Value;
  /** What it comes to without a number in it. If this is not given, the value stays. */
  whenEmpty?: Value;
  /** Also hands on what is typed before the user leaves the field, wherever that fits as it stands. */
  isLive?: boolean;
  disabled?: boolean;
  onCommit: (value: number | Value) => void;
};

/**
 * Shows what is typed, and hands it on once the user presses Enter or leaves the field: "1" on the way to "12" is no answer.
 * The browser's own number fields drop a comma and the digits of other scripts without a word, so this is a field of text.
 */
export function NumberField<Value extends number | null>({
  range,
  value,
  whenEmpty = value,
  isLive,
  onCommit,
  ...rest
}: NumberFieldProps<Value>) {
  const { min, max, step = 1 } = range;
  const [typed, setTyped] = useState<string | null>(null);
  const [problem, setProblem] = useState<string>();

  const type = (text: string) => {
    setTyped(text);
    setProblem(undefined);
    const read = readInRange(text, range);
    if (isLive && read.number !== null && !read.problem) onCommit(read.number);
  };

  const commit = () => {
    if (typed === null) return;
    const read = readInRange(typed, range);
    const next: number | Value = read.number ?? whenEmpty;
    setTyped(null);
    setProblem(read.problem);
    if (next !== value) onCommit(next);
  };

  const stepByArrow = (event: KeyboardEvent) => {
    const by = { ArrowUp: step, ArrowDown: -step }[event.key];
    if (!by) return;
    event.preventDefault();
    const from: number | null = typed === null ? value : readInRange(typed, range).number;
    // Sums of fractions end in crumbs, such as 0.30000000000000004.
    const next = from === null ? min : Number((from + by).toPrecision(12));
    type(String(Math.max(min, Math.min(next, max ?? next))));
  };

  return (
    <TextField
      {...rest}
      role="spinbutton"
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={value ?? undefined}
      inputMode={Number.isInteger(step) ? 'numeric' : 'decimal'}
      error={problem}
      value={typed ?? value ?? ''}
      onChange={({ target }) => type(target.value)}
      onBlur={commit}
      onKeyDown={(event) => (event.key === 'Enter' ? commit() : stepByArrow(event))}
    />
  );
}
