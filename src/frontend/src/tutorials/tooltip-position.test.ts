/*
 * Checks the arithmetic of card placement against a fixed window of 1280 by 800 and a card of 380
 * by 200. A row gives a target, the wished side and the expected corner.
 */
import { expect, test, vi } from 'vitest';
import { computeTooltipPosition } from './tooltip-position.js';
import type { TutorialPlacement } from './tutorial.js';

vi.stubGlobal('window', { innerWidth: 1280, innerHeight: 800 });

type Place = [top: number, left: number, width: number, height: number];

// The limits behind these numbers are left 884 (1280 - 380 - 16) and top 584 (800 - 200 - 16). For
// the target in the corner, below would be 756 and right of it 1196, both too far, so the card
// goes left: 1100 - 380 - 16 = 704.
test.each<[what: string, TutorialPlacement, target: Place | null, card: [top: number, left: number]]>([
  ['no target', 'bottom', null, [300, 450]],
  ['room below', 'bottom', [100, 600, 80, 40], [156, 450]],
  ['a target at the bottom', 'bottom', [700, 100, 80, 40], [584, 196]],
  ['a target in the bottom right corner', 'bottom', [700, 1100, 80, 40], [584, 704]],
  ['a target along the whole bottom', 'bottom', [700, 0, 1280, 40], [584, 450]],
  ['a target at the top', 'top', [10, 600, 80, 40], [66, 450]],
  ['a target as high as the window', 'top', [0, 600, 80, 800], [300, 450]],
  ['a target at the right edge', 'right', [300, 1200, 80, 40], [220, 884]],
  ['a target at the left edge', 'left', [300, 0, 80, 40], [220, 16]],
])('with %s, a card at its %s stays in view', (_what, placement, target, [top, left]) => {
  const rect = target && { top: target[0], left: target[1], width: target[2], height: target[3] };
  expect(computeTooltipPosition(rect, placement, 380, 200)).toEqual({ top, left });
});
