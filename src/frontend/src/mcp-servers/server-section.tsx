import type { ReactNode } from 'react';

/** One of the things that an open server card tells. */
export function ServerSection({
  title,
  action,
  children,
}: {
  title: string;
  action?: ReactNode;
  children: ReactNode;
}) {
  return (
    <section aria-label={title} className="flex flex-col gap-3">
      <header className="flex min-h-7 items-center justify-between gap-4">
        <h3 className="font-medium text-sm">{title}</h3>
        {action}
      </header>
      {children}
    </section>
  );
}
