import { Square } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './button.js';
import { ProgressBar } from './progress-bar.js';

export type JobProgressProps = {
  title: string;
  /** What the work is at just now, or how far it is in words. */
  detail?: ReactNode;
  /** Left out while nobody knows how much there is to do. */
  percent?: number;
  /** Stands before the stop button, such as a badge or how long it has run. */
  meta?: ReactNode;
  onStop?: () => void;
  /** The work was asked to stop and comes to an end. */
  isStopping?: boolean;
};

/** Something that runs for a while, with how far it is and a button that stops it. */
export function JobProgress({ title, detail, percent, meta, onStop, isStopping }: JobProgressProps) {
  return (
    <div className="rounded-lg border border-line bg-panel px-4 py-3">
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="truncate font-medium text-sm">{title}</p>
          {detail && (
            <p role="status" className="truncate text-ink-faint text-xs">
              {detail}
            </p>
          )}
        </div>
        {meta && (
          <div className="max-w-2/5 shrink-0 truncate text-ink-faint text-xs tabular-nums">{meta}</div>
        )}
        {onStop && (
          <Button size="small" disabled={isStopping} aria-label={`Stop ${title}`} onClick={onStop}>
            <Square className="fill-current" /> {isStopping ? 'Stopping…' : 'Stop'}
          </Button>
        )}
      </div>
      <div className="mt-2.5">
        <ProgressBar label={title} percent={percent} />
      </div>
    </div>
  );
}
