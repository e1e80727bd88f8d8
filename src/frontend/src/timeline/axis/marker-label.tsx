import { shortenText } from '#shared/texts/cut-text.js';
import type { TimelineMarker } from './markers.js';

type MarkerLabelProps = {
  marker: TimelineMarker;
  x: number;
  y: number;
  /** The width of the drawing, which the label does not leave. */
  width: number;
};

const HALF_WIDTH = 130;
const LONGEST_TEXT = 80;

/** What an event is and when it was, beside the pointer. */
export function MarkerLabel({ marker, x, y, width }: MarkerLabelProps) {
  return (
    <div
      aria-hidden
      style={{ left: Math.min(Math.max(x, HALF_WIDTH), width - HALF_WIDTH), top: y - 18 }}
      className="pointer-events-none absolute w-max max-w-[260px] -translate-x-1/2 -translate-y-full animate-appear break-words rounded-md border border-line-strong bg-raised px-2.5 py-1.5 text-xs shadow-float"
    >
      {shortenText(marker.content, LONGEST_TEXT)}
      <br />
      <span className="text-ink-faint">{marker.when}</span>
    </div>
  );
}
