import type { ReactNode } from 'react';

/** A place that holds what the user looks for. */
export function SearchMark({ children }: { children: ReactNode }) {
  return <mark className="rounded-[2px] bg-sun-strong px-0.5 text-on-sun">{children}</mark>;
}
