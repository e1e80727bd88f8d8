import type { ReactNode } from 'react';

/** A part of a card or panel under a small caption. */
export function Captioned({
  title,
  actions,
  children,
}: {
  title: string;
  actions?: ReactNode;
  children: ReactNode;
}) {
  return (
    <section aria-label={title}>
      <div className="mb-2 flex min-h-7 items-center justify-between gap-3">
        <h3 className="font-medium text-ink-faint text-xs uppercase tracking-wide">{title}</h3>
        {actions && <div className="flex gap-2">{actions}</div>}
      </div>
      {children}
    </section>
  );
}
