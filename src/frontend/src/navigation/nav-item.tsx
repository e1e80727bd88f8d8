import type { ComponentProps } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { NavItemEntry } from './nav-groups.js';

type NavItemProps = { item: NavItemEntry; isActive: boolean; compact: boolean; onClick: () => void };

export function NavItem({ item, isActive, compact, onClick }: NavItemProps) {
  const Icon = item.icon;
  return (
    <NavButton
      isActive={isActive}
      title={item.title}
      aria-label={item.label}
      aria-current={isActive ? 'page' : undefined}
      data-tutorial={`nav-${item.view}`}
      onClick={onClick}
    >
      <Icon />
      {!compact && item.label}
      {compact && <HoverLabel text={item.label} />}
    </NavButton>
  );
}

/** The look that all buttons of the bar share; the current one is underlined. */
export function NavButton({
  isActive,
  className,
  ...rest
}: ComponentProps<'button'> & { isActive?: boolean }) {
  return (
    <button
      type="button"
      data-chosen={isActive || undefined}
      className={classNames(
        'group relative flex h-8 shrink-0 items-center gap-1 rounded-md px-2 text-sm transition-colors max-[40rem]:px-1 xl:gap-1.5 xl:px-2.5 [&_svg]:size-4',
        isActive
          ? "bg-raised text-ink after:absolute after:inset-x-2 after:-bottom-1.5 after:h-0.5 after:rounded-full after:bg-sun after:content-['']"
          : 'text-ink-soft hover:bg-raised hover:text-ink',
        className,
      )}
      {...rest}
    />
  );
}

/**
 * Names a button that shows only its icon, as soon as the pointer or the keyboard is on it. Where they are on two of them,
 * the names could lie over each other, and the pointer's is shown.
 */
export function HoverLabel({ text }: { text: string }) {
  return (
    <span
      aria-hidden
      className="pointer-events-none absolute top-full left-1/2 z-50 mt-2 hidden -translate-x-1/2 whitespace-nowrap rounded-sm border border-line-strong bg-raised px-2 py-0.5 text-ink-soft text-xs shadow-float group-hover:block [nav:not(:has(button:hover))_:focus-visible>&]:block"
    >
      {text}
    </span>
  );
}
