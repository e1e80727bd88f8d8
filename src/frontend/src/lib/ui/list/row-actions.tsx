import { Ellipsis } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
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

const MOST_BUTTONS = 2;

/**
 * For rows whose buttons lie over them, and would hide their names: of many actions the first one, and a button that opens
 * the row's menu.
 */
export function FewRowActions({ actions, isReachable }: RowActionsProps & { isReachable: boolean }) {
  if (actions.length <= MOST_BUTTONS) return <RowActions actions={actions} isReachable={isReachable} />;
  return (
    <>
      <RowActions actions={actions.slice(0, 1)} isReachable={isReachable} />
      <IconButton
        label="More"
        aria-haspopup="menu"
        size="small"
        tabIndex={isReachable ? undefined : -1}
        onClick={openRowMenu}
      >
        <Ellipsis />
      </IconButton>
    </>
  );
}

/** Has the list open the row's menu, by the event that it knows from the right mouse button. */
function openRowMenu(event: MouseEvent<HTMLElement>): void {
  event.stopPropagation();
  const { left: clientX, bottom: clientY } = event.currentTarget.getBoundingClientRect();
  const request = new window.MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY });
  event.currentTarget.dispatchEvent(request);
}

export function RowActions({ actions, isReachable = true }: RowActionsProps) {
  return actions.map(({ label, name = label, icon, disabled, isDanger, onSelect }) => (
    <IconButton
      key={label}
      label={label}
      aria-label={name}
      {...(name !== label && { 'aria-describedby': undefined })}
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
