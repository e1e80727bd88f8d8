import type { CSSProperties, ReactNode } from 'react';

export const GREY = '#6B7280';

/** A badge for kinds that have a colour of their own. The text is lighter than this colour, to be read on dark ground. */
export function TintedBadge({ color, children }: { color: string; children: ReactNode }) {
  return (
    <span
      style={{ '--tint': color } as CSSProperties}
      className="inline-flex shrink-0 items-center gap-1 whitespace-nowrap rounded-full border border-(--tint)/40 bg-(--tint)/15 px-2 text-[color-mix(in_oklab,var(--tint)_55%,white)] text-xs leading-5"
    >
      {children}
    </span>
  );
}
