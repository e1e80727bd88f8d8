/*
 * Turns a target's box, a wished side and the card's size into the card's top left corner. It
 * first works out the furthest corner that still leaves the margin, then the candidates on the
 * four sides, and takes the first that fits. The window's size is read anew on each call.
 */
import type { Rect, TutorialPlacement } from './tutorial.js';

/** Between the card and its target. */
const GAP = 16;
/** Between the card and the window's edges. */
const MARGIN = 16;

type Position = { top: number; left: number };

/** Where the card of a step goes: beside its target where there is room, and always within the window. */
export function computeTooltipPosition(
  target: Rect | null,
  placement: TutorialPlacement,
  width: number,
  height: number,
): Position {
  const maxLeft = window.innerWidth - width - MARGIN;
  const maxTop = window.innerHeight - height - MARGIN;
  const middle = { top: (window.innerHeight - height) / 2, left: (window.innerWidth - width) / 2 };
  // The floors of 100 and 40 matter in small windows: at a height of 360 the middle would be 80,
  // and the card starts at 100.
  if (!target || placement === 'center') {
    return { top: Math.max(100, middle.top), left: Math.max(40, middle.left) };
  }

  // The outer Math.max wins when the card is wider than the window allows, so its start stays
  // visible and its end gives way.
  const centreLeft = Math.max(MARGIN, Math.min(target.left + target.width / 2 - width / 2, maxLeft));
  const centreTop = Math.max(MARGIN, Math.min(target.top + target.height / 2 - height / 2, maxTop));
  const below = target.top + target.height + GAP;
  const above = target.top - height - GAP;
  const rightOf = target.left + target.width + GAP;
  const leftOf = target.left - width - GAP;

  switch (placement) {
    case 'bottom':
      if (below <= maxTop) return { top: below, left: centreLeft };
      if (rightOf < maxLeft) return { top: centreTop, left: rightOf };
      if (leftOf > MARGIN) return { top: centreTop, left: leftOf };
      // No side has room, so the card covers part of the target rather than leave the window.
      return { top: Math.max(MARGIN, maxTop), left: centreLeft };
    case 'top':
      // Both bounds are needed: a target far below the window would otherwise pull the card down
      // with it.
      if (above >= MARGIN && above <= maxTop) return { top: above, left: centreLeft };
      if (below < maxTop && below > MARGIN) return { top: below, left: centreLeft };
      return { top: Math.max(MARGIN, middle.top), left: centreLeft };
    case 'right':
      return { top: centreTop, left: Math.min(rightOf, maxLeft) };
    case 'left':
      return { top: centreTop, left: Math.max(MARGIN, leftOf) };
  }
}
