import { DropdownMenu as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';
import { classNames } from '../class-names.js';

export type MenuEntry =
  | 'separator'
  | {
      label: string;
      icon?: ReactNode;
      shortcut?: string;
      isDanger?: boolean;
      disabled?: boolean;
      onSelect: () => void;
    };

/** A list of commands that opens from `trigger`, which must be a single button. */
export function Menu({
  trigger,
  entries,
  align = 'start',
  ...opening
}: {
  trigger: ReactNode;
  entries: MenuEntry[];
  align?: 'start' | 'end';
  defaultOpen?: boolean;
  onOpenChange?: (isOpen: boolean) => void;
}) {
  return (
    <Primitive.Root {...opening}>
      <Primitive.Trigger asChild>{trigger}</Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          align={align}
          sideOffset={4}
          className="z-50 min-w-44 animate-appear rounded-md border border-line-strong bg-raised p-1 shadow-float"
        >
          {entries.map((entry, index) =>
            entry === 'separator' ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: separators have nothing else to tell them apart
              <Primitive.Separator key={index} className="my-1 h-px bg-line" />
            ) : (
              <Primitive.Item
                key={entry.label}
                disabled={entry.disabled}
                onSelect={entry.onSelect}
                className={classNames(
                  'flex cursor-pointer select-none items-center gap-2 rounded-sm px-2 py-1.5 text-sm outline-none',
                  'data-disabled:pointer-events-none data-highlighted:bg-line data-disabled:opacity-50 [&_svg]:size-4',
                  entry.isDanger && 'text-bad',
                )}
              >
                {entry.icon}
                {entry.label}
                {entry.shortcut && (
                  <span className="ml-auto pl-6 text-ink-faint text-xs">{entry.shortcut}</span>
                )}
              </Primitive.Item>
            ),
          )}
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}
