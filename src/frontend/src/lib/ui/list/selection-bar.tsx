import type { ReactNode } from 'react';
import { Checkbox } from '../checkbox.js';
import type { Selection } from './use-selection.js';

/** Above a list with ticks: ticks all rows or none, counts them, and offers what can be done with them. */
export function SelectionBar({ selection, children }: { selection: Selection; children: ReactNode }) {
  const { keys, total, selectAll, clear } = selection;
  const isAll = total > 0 && keys.length === total;
  return (
    <div className="flex min-h-11 flex-wrap items-center gap-x-4 gap-y-2 border-line border-b px-3 py-2">
      <Checkbox
        label={keys.length > 0 ? `${keys.length.toLocaleString()} selected` : 'Select all'}
        isChecked={isAll}
        isPartly={keys.length > 0 && !isAll}
        disabled={total === 0}
        onChange={isAll ? clear : selectAll}
      />
      {keys.length > 0 && <div className="ml-auto flex flex-wrap items-center gap-2">{children}</div>}
    </div>
  );
}
