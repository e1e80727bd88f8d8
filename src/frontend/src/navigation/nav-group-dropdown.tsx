/*
 * Renders one group of the navigation bar as a button that opens a menu of screens. Choosing an
 * entry reports its view through onViewChange, and focusing one already loads that view ahead.
 * Much of the care goes to the focus after closing: Escape hands it back to the button, while
 * other ways of closing let the user carry on in the screen. The isGivenUp ref carries that
 * difference from the key press to the later close handler.
 */
import { ChevronDown } from 'lucide-react';
import { DropdownMenu } from 'radix-ui';
import { useRef, useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { loadViewAhead } from '../app/views.js';
import { NAV_ACCENT_STYLES } from './nav-accents.js';
import type { NavGroup } from './nav-groups.js';
import { HoverLabel, NavButton } from './nav-item.js';

type NavGroupDropdownProps = NavGroup & {
  /**
   * The view to mark, which the bar may have replaced: for a screen without an entry it passes the
   * entry that leads there.
   */
  currentView: string;
  compact: boolean;
  onViewChange: (view: string) => void;
};

export function NavGroupDropdown({
  label,
  icon: Icon,
  items,
  accent,
  currentView,
  compact,
  onViewChange,
}: NavGroupDropdownProps) {
  // Open state is kept here, not left to the menu, because the chevron turns with it and the hover
  // label must vanish while the menu covers its place.
  const [isOpen, setIsOpen] = useState(false);
  // A ref, because it is only read in a handler and must not cause a render.
  const isGivenUp = useRef(false);
  const look = NAV_ACCENT_STYLES[accent];
  return (
    <DropdownMenu.Root open={isOpen} onOpenChange={setIsOpen} modal={false}>
      <DropdownMenu.Trigger asChild>
        <NavButton
          isActive={items.some(({ view }) => view === currentView)}
          aria-label={label}
          title={compact ? label : undefined}
        >
          <Icon />
          {!compact && label}
          <ChevronDown
            className={classNames(
              'text-ink-faint transition-transform max-[40rem]:hidden',
              isOpen && 'rotate-180',
            )}
          />
          {compact && !isOpen && <HoverLabel text={label} />}
        </NavButton>
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          align="start"
          sideOffset={8}
          // A screen that has just loaded puts the cursor into its first field, which is no reason to close.
          onFocusOutside={(event) => event.preventDefault()}
          onEscapeKeyDown={() => {
            // Escape is handled before the menu closes, so the flag is set by the time
            // onCloseAutoFocus runs.
            isGivenUp.current = true;
          }}
          onCloseAutoFocus={(event) => {
            // Without preventDefault the menu puts the focus back on its button, which is right
            // after Escape but would pull the user out of a screen just chosen.
            if (!isGivenUp.current) goOnInScreen(event);
            // Cleared after each close; otherwise one Escape would make the next choice return to
            // the button as well.
            isGivenUp.current = false;
          }}
          className="z-40 min-w-40 rounded-md border border-line-strong bg-panel p-1 shadow-float"
        >
          {items.map((item, position) => {
            // Entries appear one after another, 40 ms apart: the third has position 2 and starts
            // at 80 ms. The backwards fill mode keeps it in its first frame until then.
            const isCurrent = item.view === currentView;
            return (
              <DropdownMenu.Item
                key={item.view}
                title={item.title}
                data-tutorial={`nav-${item.view}`}
                onFocus={() => loadViewAhead(item.view)}
                onSelect={() => onViewChange(item.view)}
                style={{ animationDelay: `${position * 40}ms` }}
                className={classNames(
                  'relative flex animate-appear cursor-pointer items-center gap-2 rounded-sm py-1.5 pr-4 pl-3 text-sm outline-none [&_svg]:size-4',
                  'fill-mode-backwards data-highlighted:bg-raised',
                  isCurrent ? look.selected : classNames(look.rest, look.hover),
                )}
              >
                {isCurrent && (
                  <span className={classNames('absolute inset-y-1 left-0 w-0.5 rounded-full', look.marker)} />
                )}
                <item.icon />
                {item.label}
              </DropdownMenu.Item>
            );
          })}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}

/** Whoever has chosen a screen goes on there: in its first field, or else by scrolling. */
function goOnInScreen(event: Event): void {
  // Must come first and in every case, as it is what stops the menu from focusing its button.
  event.preventDefault();
  // The body is the active element when nothing else has the focus. A field that the new screen
  // has already focused is thus left alone; otherwise main takes the focus, without a jump, so
  // that the keys scroll it.
  if (document.activeElement === document.body)
    document.querySelector('main')?.focus({ preventScroll: true });
}
