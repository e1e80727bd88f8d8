/*
 * Draws an empty box around the target whose huge shadow darkens the rest of the window, while
 * clicks pass through.
 */
import type { Rect } from './tutorial.js';

/** Darkens everything but the target. */
export function SpotlightOverlay({ rect, padding }: { rect: Rect; padding: number }) {
  // Padding counts twice in the size: with 8, a target 200 wide at left 50 gets a box 216 wide at
  // 42.
  return (
    <div
      aria-hidden
      className="pointer-events-none fixed rounded-[8px] shadow-[0_0_0_9999px_rgb(0_0_0/0.7)] transition-all duration-300 ease-out"
      style={{
        top: rect.top - padding,
        left: rect.left - padding,
        width: rect.width + 2 * padding,
        height: rect.height + 2 * padding,
      }}
    />
  );
}
