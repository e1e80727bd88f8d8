import type { ReactNode } from 'react';
import { Button } from './button.js';

type FilterBarProps = {
  /** What is filtered, for screen readers. */
  label: string;
  /** Given while any filter is set: puts all of them back. */
  onReset?: () => void;
  children: ReactNode;
};

/** A row of small controls that decide what a list shows; it takes more lines where the screen is narrow. */
export function FilterBar({ label, onReset, children }: FilterBarProps) {
  return (
    <search aria-label={label} className="flex flex-wrap items-center gap-x-4 gap-y-2">
      {children}
      {onReset && (
        <Button look="quiet" size="small" onClick={onReset}>
          Reset filters
        </Button>
      )}
    </search>
  );
}
