import { Ellipsis } from 'lucide-react';
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from '../button.js';
import { PointerMenu } from '../pointer-menu.js';
import { focusListOf } from './focus-list.js';
import type { RowAction } from './row-actions.js';

/** What else can be done with a row, where its buttons would take the room of its text. */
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
        // Within a row, nothing could lie at a place of the window.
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
