import type { ReactNode } from 'react';
import { IconButton } from '../button.js';
import type { MenuCommand } from '../menu-entries.js';
import { focusListOf } from './focus-list.js';

/** What can be done with one row: a small button beside it, and an entry of its menu. */
export type RowAction = Omit<MenuCommand, 'icon'> & {
  icon: ReactNode;
  /** For screen readers, where the label alone does not tell one row's button from the next: "Delete page Harbour". */
  name?: string;
};

type RowActionsProps = {
  actions: RowAction[];
  /** In lists with a cursor, only the buttons of its row are reached with the Tab key. */
  isReachable?: boolean;
};

export function RowActions({ actions, isReachable = true }: RowActionsProps) {
  return actions.map(({ label, name = label, icon, disabled, isDanger, onSelect }) => (
    <IconButton
      key={label}
      label={label}
      aria-label={name}
      size="small"
      disabled={disabled}
      tabIndex={isReachable ? undefined : -1}
      className={isDanger ? 'hover:text-bad' : undefined}
      onClick={(event) => {
        event.stopPropagation();
        focusListOf(event.currentTarget);
        onSelect();
      }}
    >
      {icon}
    </IconButton>
  ));
}
