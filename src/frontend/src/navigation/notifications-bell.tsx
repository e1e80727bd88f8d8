/*
 * Draws the bell with its unread badge and the popover that lists the notices. List, count and
 * marks come from `useNotifications`; this component itself holds only whether the panel is open.
 * Opening and closing both go through `change`, which keeps the popover and the hook in step:
 * opening loads the list and marks it read, closing drops the marks of what was new. Two small
 * helpers keep the keyboard focus inside the panel.
 */
import { Bell, Trash2, X } from 'lucide-react';
import { Popover } from 'radix-ui';
import { type ComponentProps, useRef, useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { EmptyState } from '#lib/ui/states.js';
import { useHeldFocus } from '#lib/ui/use-held-focus.js';
import { HoverLabel, NavButton } from './nav-item.js';
import { NotificationEntry } from './notification-entry.js';
import { useNotifications } from './use-notifications.js';

export function NotificationsBell({ onViewChange }: { onViewChange: (view: string) => void }) {
  // An entry is marked as new if `isNew` knows its id or if it is still unread. Both are needed:
  // once `open` has marked the list read, only the remembered ids keep the mark, while a notice
  // that a poll brings into the open panel has just its own `read` flag.
  const { notifications, unreadCount, isNew, open, leave, clear } = useNotifications();
  const [isOpen, setIsOpen] = useState(false);

  // Radix calls this for the trigger, Escape and a press outside. The close button and the entries
  // call it themselves, as Radix does not report a change that comes in through its `open` prop.
  const change = (isOpen: boolean) => {
    setIsOpen(isOpen);
    // The promise can be dropped because `open` catches its own failures. The panel does not wait
    // for it and first shows the list at hand.
    if (isOpen) void open();
    else leave();
  };

  return (
    <Popover.Root open={isOpen} onOpenChange={change}>
      <Popover.Trigger asChild>
        <NavButton
          title="Notifications"
          aria-label={unreadCount ? `Notifications, ${unreadCount} unread` : 'Notifications'}
        >
          <Bell />
          {unreadCount > 0 && (
            <span className="-top-0.5 absolute right-0 min-w-4 rounded-full bg-bad px-1 text-center font-semibold text-[10px] text-ground leading-4">
              {unreadCount > 9 ? '9+' : unreadCount}
            </span>
          )}
          {!isOpen && <HoverLabel text="Notifications" />}
        </NavButton>
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          align="end"
          sideOffset={8}
          aria-label="Notifications"
          onOpenAutoFocus={focusPanel}
          className="z-40 w-80 animate-appear rounded-lg border border-line-strong bg-panel shadow-float outline-none"
        >
          <HeldFocus className="flex max-h-[420px] flex-col">
            <header className="flex items-center gap-1 border-line border-b py-1.5 pr-2 pl-4">
              <h2 className="flex-1 font-semibold text-sm">Notifications</h2>
              {notifications.length > 0 && (
                <IconButton label="Clear all" size="small" onClick={clear}>
                  <Trash2 />
                </IconButton>
              )}
              <IconButton label="Close" size="small" onClick={() => change(false)}>
                <X />
              </IconButton>
            </header>
            {notifications.length === 0 ? (
              <EmptyState title="No notifications" hint="Background task updates will appear here" />
            ) : (
              <ul className="min-h-0 overflow-y-auto p-1">
                {notifications.map((notification, position) => (
                  <NotificationEntry
                    key={notification.id}
                    notification={notification}
                    isNew={isNew(notification.id) || !notification.read}
                    position={position}
                    onClose={() => change(false)}
                    onViewChange={onViewChange}
                  />
                ))}
              </ul>
            )}
          </HeldFocus>
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}

/** With "Clear all", all that could have the focus goes. */
function HeldFocus(props: ComponentProps<'div'>) {
  // As a component of its own this mounts with the panel, so the hook starts with an element to
  // watch. Called in `NotificationsBell`, it would first run while the panel is closed and the ref
  // still null.
  const frame = useRef<HTMLDivElement>(null);
  useHeldFocus(frame);
  return <div ref={frame} {...props} />;
}

/** Puts the focus on the whole panel: its first button clears the list. */
function focusPanel(event: Event) {
  // Without this, Radix would go on to focus the first button it finds, and a stray Enter would
  // press it. The event is dispatched on the panel itself, so its target is the element to focus.
  event.preventDefault();
  if (event.target instanceof HTMLElement) event.target.focus();
}
