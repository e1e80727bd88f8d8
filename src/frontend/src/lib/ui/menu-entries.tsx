/*
 * Draws the entries of a dropdown menu from plain data, so that callers describe a menu without
 * touching its parts. Each entry goes through one component that picks the separator, heading,
 * submenu or command by the entry's shape. A submenu draws its own entries the same way, so menus
 * can nest to any depth. All of this has to stand inside a Radix dropdown menu, whose context the
 * parts rely on.
 */
import { ChevronRight } from 'lucide-react';
import { DropdownMenu as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';
import { classNames } from './class-names.js';

/**
 * The kinds have no tag in common: `heading` marks a heading, `entries` a submenu, and an object
 * with neither is a command.
 */
export type MenuEntry = 'separator' | { heading: string } | MenuSubmenu | MenuCommand;

type MenuSubmenu = { label: string; icon?: ReactNode; entries: MenuEntry[] };

export type MenuCommand = {
  label: string;
  icon?: ReactNode;
  shortcut?: string;
  /** Explains the entry to whoever rests on it. */
  title?: string;
  isDanger?: boolean;
  /** Marks what is chosen, in menus that offer a choice. */
  isCurrent?: boolean;
  disabled?: boolean;
  onSelect: () => void;
};

/**
 * Shared by the menu and its submenus. Radix sets both variables on the content: a menu is at
 * least as wide as its trigger, and one too tall for the window scrolls.
 */
export const MENU_LOOK =
  'z-50 min-w-[max(11rem,var(--radix-dropdown-menu-trigger-width))] max-w-96 animate-appear overflow-y-auto rounded-md border border-line-strong bg-raised p-1 shadow-float ' +
  'max-h-(--radix-dropdown-menu-content-available-height)';

const ITEM_LOOK =
  'flex cursor-pointer select-none items-center gap-2 rounded-sm px-2 py-1.5 text-sm outline-none ' +
  'data-disabled:pointer-events-none data-highlighted:bg-line data-disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0';

export function MenuEntries({ entries }: { entries: MenuEntry[] }) {
  return entries.map((entry, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two entries may bear the same name, and menus are short-lived
    <Entry key={index} entry={entry} />
  ));
}

/**
 * The string has to be ruled out first, since `in` throws on anything but an object. `in` also
 * asks only whether a property is there, so a command with `entries: undefined` would be drawn as
 * a submenu.
 */
function Entry({ entry }: { entry: MenuEntry }) {
  if (entry === 'separator') return <Primitive.Separator className="my-1 h-px bg-line" />;
  if ('heading' in entry) {
    return <Primitive.Label className="px-2 py-1 text-ink-faint text-xs">{entry.heading}</Primitive.Label>;
  }
  return 'entries' in entry ? <Submenu {...entry} /> : <Command {...entry} />;
}

/**
 * The portal takes the submenu out of its parent's box, whose `overflow-y-auto` would otherwise
 * clip it.
 */
function Submenu({ label, icon, entries }: MenuSubmenu) {
  return (
    <Primitive.Sub>
      <Primitive.SubTrigger className={classNames(ITEM_LOOK, 'data-[state=open]:bg-line')}>
        {icon}
        {label}
        <ChevronRight className="ml-auto text-ink-faint" />
      </Primitive.SubTrigger>
      <Primitive.Portal>
        <Primitive.SubContent className={MENU_LOOK}>
          <MenuEntries entries={entries} />
        </Primitive.SubContent>
      </Primitive.Portal>
    </Primitive.Sub>
  );
}

function Command({ label, icon, shortcut, title, isDanger, isCurrent, disabled, onSelect }: MenuCommand) {
  return (
    <Primitive.Item
      title={title}
      disabled={disabled}
      onSelect={onSelect}
      aria-current={isCurrent}
      className={classNames(ITEM_LOOK, isDanger && 'text-bad', isCurrent && 'text-sun')}
    >
      {icon}
      <span className="min-w-0 truncate">{label}</span>
      {shortcut && <span className="ml-auto whitespace-nowrap pl-6 text-ink-faint text-xs">{shortcut}</span>}
    </Primitive.Item>
  );
}
