import { DropdownMenu as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';
import { MENU_LOOK, MenuEntries, type MenuEntry } from './menu-entries.js';

/** A list of commands that opens from `trigger`, which must be a single button. */
export function Menu({
  trigger,
  entries,
  align = 'start',
}: {
  trigger: ReactNode;
  entries: MenuEntry[];
  align?: 'start' | 'end';
}) {
  return (
    <Primitive.Root>
      <Primitive.Trigger asChild>{trigger}</Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          align={align}
          sideOffset={4}
          // An entry may have opened a field or a screen where the user goes on.
          onCloseAutoFocus={(event) => document.activeElement !== document.body && event.preventDefault()}
          className={MENU_LOOK}
        >
          <MenuEntries entries={entries} />
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}
