import type { ReactNode } from 'react';
import { classNames } from '../lib/class-names.js';
import { Checkbox } from '../lib/ui/checkbox.js';

type ExportOptionRowProps = {
  label: ReactNode;
  help: ReactNode;
  isChecked: boolean;
  /** Always part of it, and only shown for completeness. */
  isFixed?: boolean;
  onChange?: (isChecked: boolean) => void;
};

/** Something that can be taken into a profile or package, tinted while it is. */
export function ExportOptionRow({ label, help, isChecked, isFixed, onChange }: ExportOptionRowProps) {
  return (
    <Checkbox
      label={label}
      hint={help}
      isChecked={isChecked}
      disabled={isFixed}
      onChange={(isNowChecked) => onChange?.(isNowChecked)}
      className={classNames(
        'rounded-md border px-3 py-2',
        isChecked ? 'border-line-strong bg-raised' : 'border-line',
        // It cannot be changed, but counts no less.
        isFixed && 'opacity-100!',
      )}
    />
  );
}
