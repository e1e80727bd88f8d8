import type { ReactNode } from 'react';

/** What stands in a tab, in plain words, and below them how it comes about. */
export function TabPurpose({ lead, children }: { lead: string; children: ReactNode }) {
  return (
    <div className="max-w-3xl">
      <p className="text-ink-soft">{lead}</p>
      <p className="mt-1 text-ink-faint text-xs">{children}</p>
    </div>
  );
}
