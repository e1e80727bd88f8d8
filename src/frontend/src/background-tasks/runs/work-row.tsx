import { Play, SlidersHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button, IconButton } from '#lib/ui/button.js';

type WorkRowProps = {
  title: string;
  purpose: string;
  /** What came of it last, in a sentence. */
  last?: ReactNode;
  /** What the button says, when it does more than the usual. */
  runLabel?: string;
  /** It was pressed, and may still ask something before anything runs. */
  isStarting?: boolean;
  isRunning: boolean;
  onRun: () => void;
  /** What most people do without. */
  options: ReactNode;
  children?: ReactNode;
};

/** One kind of work that Kestrelbay does by itself: what for, what came of it, and a button for those who don't wait. */
export function WorkRow({
  title,
  purpose,
  last,
  runLabel = 'Run now',
  isStarting = false,
  isRunning,
  onRun,
  options,
  children,
}: WorkRowProps) {
  const [areOptionsShown, setAreOptionsShown] = useState(false);
  return (
    <section aria-label={title} className="flex flex-col gap-3 px-5 py-4">
      <div className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold text-base">{title}</h2>
          <p className="mt-0.5 text-ink-faint text-sm">{purpose}</p>
        </div>
        <div className="flex shrink-0 items-center gap-1">
          <Button
            size="small"
            aria-label={`${runLabel}: ${title}`}
            isBusy={isStarting || isRunning}
            onClick={onRun}
          >
            {isRunning ? (
              'Running…'
            ) : (
              <>
                {!isStarting && <Play />} {runLabel}
              </>
            )}
          </Button>
          <IconButton
            label={`Advanced options of ${title}`}
            size="small"
            aria-expanded={areOptionsShown}
            onClick={() => setAreOptionsShown(!areOptionsShown)}
          >
            <SlidersHorizontal />
          </IconButton>
        </div>
      </div>
      {last}
      {children}
      {areOptionsShown && (
        <div className="flex flex-col gap-4 rounded-md border border-line bg-ground/50 p-4">{options}</div>
      )}
    </section>
  );
}
