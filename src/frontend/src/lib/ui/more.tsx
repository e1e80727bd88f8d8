import type { ReactNode } from 'react';

/** The whole of an explanation whose short form stands above it. */
export function More({ label = 'More about this', children }: { label?: string; children: ReactNode }) {
  return (
    <details className="text-ink-faint text-sm">
      <summary className="cursor-pointer text-ink-soft">{label}</summary>
      <p className="mt-1 max-w-4xl">{children}</p>
    </details>
  );
}
