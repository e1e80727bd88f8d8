import type { ReactNode } from 'react';

/** A share of 1, such as how sure a model was, as a bar and in percent. */
export function ShareBar({ label, share, children }: { label: string; share: number; children?: ReactNode }) {
  const percent = Math.round(share * 100);
  return (
    <div className="flex items-center gap-3 text-ink-faint text-sm">
      {children}
      <span>{label}</span>
      <span aria-hidden className="h-1.5 w-40 overflow-hidden rounded-full bg-line">
        <span className="block h-full rounded-full bg-sun" style={{ width: `${percent}%` }} />
      </span>
      <span className="text-ink-soft tabular-nums">{percent}%</span>
    </div>
  );
}
