/*
 * Tells how many rows are ticked and offers to dismiss them together, with the button disabled
 * while none is. The ticks and the dismissal itself belong to useSweep, whose result is handed in
 * as one object.
 */
import { Button } from '#lib/ui/button.js';
import type { Sweep } from './use-sweep.js';

export function SweepBar({ sweep: { ids, dismiss } }: { sweep: Sweep }) {
  return (
    <div className="flex min-h-11 items-center justify-between gap-4 border-line border-b px-3 py-2 text-sm">
      <span role="status">
        Sweep mode — {ids.length > 0 ? `${ids.length} selected` : 'click rows to select extracted items'}
        {ids.length === 0 && (
          <span className="text-ink-faint"> that are no to-dos, and dismiss them in one go</span>
        )}
      </span>
      <Button size="small" disabled={ids.length === 0} onClick={dismiss}>
        Dismiss selected
      </Button>
    </div>
  );
}
