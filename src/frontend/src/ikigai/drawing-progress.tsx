/*
 * Keeps the user company while a drawing is made: breathing circles, a message that changes with
 * time, and a button to stop it.
 */
import { StopButton } from '#lib/ui/stop-button.js';
import { useElapsed } from '#lib/work/use-elapsed.js';
import type { Errand } from '#lib/work/use-errand.js';
import { IKIGAI_CIRCLES } from '#shared/profile/ikigai.js';
import { IKIGAI_REGIONS } from './ikigai-regions.js';

const IKIGAI_PROGRESS_MESSAGES = [
  'Reading your keystones…',
  'Listening to the timeline…',
  'Leafing through your notebooks…',
  'Weighing the four circles…',
  'Finding the intersections…',
  'Writing your center…',
];
/**
 * The messages follow the clock, not any real progress of the work.
 */
const MESSAGE_MS = 9000;

/**
 * `isRedrawn` only adds the promise about locked items, which would make no sense for a first
 * drawing.
 */
type DrawingProgressProps = { drawing: Errand & { startedAt?: string }; isRedrawn: boolean };

export function DrawingProgress({ drawing, isRedrawn }: DrawingProgressProps) {
  const elapsedMs = useElapsed(drawing.startedAt);
  // After 20 seconds, 20000 / 9000 rounds down to 2, the third message. The upper bound holds the
  // last one from 45 seconds on, where the index would otherwise run past the end of the list.
  const step = Math.min(Math.floor(elapsedMs / MESSAGE_MS), IKIGAI_PROGRESS_MESSAGES.length - 1);
  return (
    <div role="status" className="flex flex-col items-center gap-2 py-20 text-center">
      <div aria-hidden className="relative mb-6 size-32">
        {IKIGAI_CIRCLES.map((circle, index) => (
          <span
            key={circle}
            className="absolute rounded-full border-2 opacity-50 motion-safe:animate-breathe"
            style={{
              inset: index * 12,
              borderColor: IKIGAI_REGIONS[circle].color,
              animationDuration: `${2.4 + index * 0.5}s`,
            }}
          />
        ))}
      </div>
      <p className="font-medium">{IKIGAI_PROGRESS_MESSAGES[step]}</p>
      <p className="text-ink-faint text-sm">
        a careful synthesis takes a minute or two{isRedrawn && ' — locked items will be kept'}
      </p>
      <StopButton errand={drawing} className="mt-4" />
    </div>
  );
}
