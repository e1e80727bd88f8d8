import { type ReactNode, useId } from 'react';
import { classNames } from './class-names.js';
import { useSwitchedOff } from './use-switched-off.js';

type CheckboxProps = {
  label: ReactNode;
  hint?: ReactNode;
  isChecked: boolean;
  /** Stands for many boxes, of which some are checked. */
  isPartly?: boolean;
  disabled?: boolean;
  onChange: (isChecked: boolean) => void;
  className?: string;
};

/** A choice that is part of a form or a list. What takes effect at once is a `Switch`. */
export function Checkbox({
  label,
  hint,
  isChecked,
  isPartly = false,
  disabled,
  onChange,
  className,
}: CheckboxProps) {
  const id = useId();
  const switchedOff = useSwitchedOff(disabled);
  return (
    <div className={classNames('flex items-start gap-2.5', className)}>
      <input
        id={id}
        type="checkbox"
        checked={isChecked}
        ref={(box) => {
          if (box) box.indeterminate = isPartly;
        }}
        {...switchedOff}
        aria-describedby={hint ? `${id}-hint` : undefined}
        onChange={(event) => onChange(event.target.checked)}
        className={classNames('mt-0.5 size-4 shrink-0', disabled && 'opacity-50')}
      />
      <div className="min-w-0">
        <label htmlFor={id} className={classNames('text-sm', disabled && 'opacity-50')}>
          {label}
        </label>
        {/* Often tells why the box cannot be changed. */}
        {hint && (
          <p id={`${id}-hint`} className="mt-0.5 text-ink-faint text-xs">
            {hint}
          </p>
        )}
      </div>
    </div>
  );
}
