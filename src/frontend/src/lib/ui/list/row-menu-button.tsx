import { Ellipsis } from 'lucide-react';
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from '../button.js';
import { PointerMenu } from '../pointer-menu.js';
import { focusListOf } from './focus-list.js';
import type { RowAction } from './row-actions.js';

/** A button for the menu with what else can be done with a row: further buttons would take the room of its text. */
export function RowMenuButton({ actions }: { actions: RowAction[] }) {
  const [button, setButton] = useState<HTMLElement | null>(null);
  const place = button?.getBoundingClientRect();
  return (
    <>
      <IconButton
        label="More"
        aria-haspopup="menu"
        data-state={button ? 'open' : 'closed'}
        size="small"
        onClick={({ currentTarget }) => setButton(currentTarget)}
      >
        <Ellipsis />
      </IconButton>
      {button &&
        place &&
        // The menu lies outside the row. Rows have `content-visibility`, so within one even `fixed` would count from
        // the row's corner, and the menu would be cut off.
        createPortal(
          <PointerMenu
            x={place.left}
            y={place.bottom}
            entries={actions}
            onClose={() => {
              focusListOf(button);
              setButton(null);
            }}
          />,
          document.body,
        )}
    </>
  );
}
