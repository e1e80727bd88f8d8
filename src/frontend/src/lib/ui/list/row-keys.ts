import type { KeyboardEvent } from 'react';
import type { RowAction } from './row-actions.js';
import type { Rows } from './use-rows.js';

export type RowKeys = {
  actions: (index: number) => RowAction[];
  /** The keys have moved the cursor to another row. */
  onMoved?: (index: number) => void;
  /** Gets the keys that mean something to this list only. True for those it has used. */
  onKey: (event: KeyboardEvent, index: number) => boolean;
};

/** What the keys do that are pressed in a list or tree. */
export function createKeyHandler(rows: Rows, { actions, onMoved, onKey }: RowKeys) {
  return (event: KeyboardEvent<HTMLElement>) => {
    const list = event.currentTarget;
    if ((event.target as Element).closest('input, textarea')) return;
    const target = rows.targetOf(event.key);
    if (target !== null) {
      event.preventDefault();
      if (event.key === 'ArrowUp' && rows.cursor === 0) return focusSearchOf(list);
      // The focus may have been on a button of the row.
      list.focus();
      rows.moveTo(target);
      return onMoved?.(target);
    }
    // Other keys pressed on a row's button are meant for the button.
    if (event.target !== list || rows.cursor < 0) return;
    const action = actions(rows.cursor).find(({ shortcut }) => shortcut === event.key);
    if (action && !action.disabled) action.onSelect();
    else if (!onKey(event, rows.cursor)) return;
    event.preventDefault();
  };
}

/** Arrow Up leads from the first row to the search field from which Arrow Down leads into the list. */
function focusSearchOf(list: HTMLElement): void {
  if (list.id) document.querySelector<HTMLElement>(`input[data-results="${CSS.escape(list.id)}"]`)?.focus();
}
