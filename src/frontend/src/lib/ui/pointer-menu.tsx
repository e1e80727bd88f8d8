import { DropdownMenu as Primitive } from 'radix-ui';
import { useRef, useState } from 'react';
import { MENU_LOOK, MenuEntries, type MenuEntry } from './menu-entries.js';

type PointerMenuProps = { x: number; y: number; entries: MenuEntry[]; onClose: () => void };

/** A menu that is open at a place of the window, such as where the right mouse button was pressed. */
export function PointerMenu({ x, y, entries, onClose }: PointerMenuProps) {
  const chosen = useRef<(() => void) | null>(null);
  /** Whoever works by keyboard goes on there. */
  const [focused] = useState(() => document.activeElement);

  /**
   * Has a command run only when the menu has closed. One that opens a field or a dialog then finds the focus where it
   * shall return to later, and not in the menu.
   */
  const runWhenClosed = (entry: MenuEntry): MenuEntry => {
    if (typeof entry === 'string' || 'heading' in entry) return entry;
    if ('entries' in entry) return { ...entry, entries: entry.entries.map(runWhenClosed) };
    return {
      ...entry,
      onSelect: () => {
        chosen.current = entry.onSelect;
      },
    };
  };
  const close = () => {
    // The focus that moves may close it once more.
    const run = chosen.current;
    chosen.current = null;
    const canHaveFocus = focused instanceof HTMLElement || focused instanceof SVGElement;
    if (canHaveFocus && focused !== document.body) focused.focus({ preventScroll: true });
    onClose();
    run?.();
  };

  return (
    <Primitive.Root key={`${x} ${y}`} defaultOpen modal={false} onOpenChange={(isOpen) => !isOpen && close()}>
      {/* Nobody sees it: it is where the menu opens. */}
      <Primitive.Trigger aria-hidden tabIndex={-1} className="fixed" style={{ left: x, top: y }} />
      <Primitive.Portal>
        <Primitive.Content
          align="start"
          collisionPadding={8}
          onCloseAutoFocus={(event) => event.preventDefault()}
          className={MENU_LOOK}
        >
          <MenuEntries entries={entries.map(runWhenClosed)} />
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}
