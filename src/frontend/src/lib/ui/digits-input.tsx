import { type InputHTMLAttributes, useState } from 'react';
import { readDigits } from '../words/read-digits.js';
import { classNames } from './class-names.js';

type DigitsInputProps = Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange'> & {
  value: string;
  /** As many digits are taken. */
  length: number;
  onChange: (digits: string) => void;
};

/** A small field for a part of a date. It takes digits only, from the keyboards of all languages. */
export function DigitsInput({ value, length, onChange, className, ...rest }: DigitsInputProps) {
  // A text that changes while it is being composed is lost.
  const [composed, setComposed] = useState<string | null>(null);
  const take = (typed: string) => {
    setComposed(null);
    onChange(readDigits(typed).slice(0, length));
  };
  return (
    <input
      inputMode="numeric"
      {...rest}
      value={composed ?? value}
      onChange={({ target, nativeEvent }) =>
        (nativeEvent as InputEvent).isComposing ? setComposed(target.value) : take(target.value)
      }
      onCompositionEnd={({ currentTarget }) => take(currentTarget.value)}
      className={classNames(
        'rounded-md border border-line-strong bg-ground px-2 text-center text-ink text-sm tabular-nums placeholder:text-ink-faint hover:border-ink-faint disabled:opacity-50 aria-invalid:border-bad',
        className,
      )}
    />
  );
}
