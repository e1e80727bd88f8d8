import type { ReactNode } from 'react';
import { openView } from '../../lib/navigation.js';
import { Button } from '../../lib/ui/button.js';
import type { Identity } from './load-identity.js';

/** Stands in place of all tabs until there is anything in one of them. */
export function FirstCycle({ children }: { children: ReactNode }) {
  return (
    <div className="grid grid-cols-1 items-center gap-8 pt-6 @3xl:grid-cols-2">
      <div className="flex max-w-md flex-col items-start gap-4">
        <h2 className="font-semibold text-lg">Lumora has yet to find out who she is</h2>
        <p className="text-ink-soft">
          In each Dream Cycle she goes through your memories, and notes what she has learned of herself.
        </p>
        <Button look="primary" onClick={() => openView('tasks')}>
          Go to the first Dream Cycle
        </Button>
      </div>
      {children}
    </div>
  );
}

export function isBlank({ stats, timeline, keystones, insights, sphere }: Identity): boolean {
  const counts = [
    stats.totalSelfNotes,
    stats.asideCount,
    timeline.total,
    keystones.approved.length,
    keystones.pending.length,
    insights.total,
    sphere.revisions,
  ];
  return counts.every((count) => !count);
}
