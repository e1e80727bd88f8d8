/*
 * Invites the user to fill an empty timeline, by scanning memories or by adding an event. It keeps
 * no state: both clicks go to the caller, whose isScanning disables the scan button alone.
 */
import { ChartNoAxesGantt } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { EmptyState } from '#lib/ui/states.js';

type EmptyTimelineProps = { isScanning: boolean; onScan: () => void; onAdd: () => void };

/** Lies over the drawing, which can be used around it. */
export function EmptyTimeline({ isScanning, onScan, onAdd }: EmptyTimelineProps) {
  // The outer layer lets the pointer through to what lies below, and the panel takes it back for
  // its buttons.
  return (
    <div className="pointer-events-none absolute inset-0 flex items-center justify-center p-4">
      <div className="pointer-events-auto rounded-lg border border-line-strong bg-panel shadow-float">
        <EmptyState
          icon={<ChartNoAxesGantt />}
          title="Your life as a timeline"
          hint="Add chronological events manually or scan your existing memories for dates Kestrelbay can surface."
          action={
            <div className="flex gap-2">
              <Button disabled={isScanning} onClick={onScan}>
                Scan memories
              </Button>
              <Button onClick={onAdd}>Add manually</Button>
            </div>
          }
        />
      </div>
    </div>
  );
}
