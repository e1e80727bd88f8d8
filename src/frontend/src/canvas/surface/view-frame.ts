import type { CoordinateExtent } from '@xyflow/react';
import { readTextScale } from '#lib/window/text-scale.js';

export const ZOOM_RANGE = { minZoom: 0.03, maxZoom: 4 };
/** Below this zoom a conversation is a pattern. */
export const READABLE_ZOOM = 0.6;
const FARTHEST = 10_000_000;
/**
 * No graph reaches as far. Dragging in the small map goes faster the farther one gets, up to places from which the widget
 * cannot compute a way back.
 */
export const PAN_RANGE: CoordinateExtent = [
  [-FARTHEST, -FARTHEST],
  [FARTHEST, FARTHEST],
];
/** In pixels: the top bar lies over the upper part. */
export const ROOM_OF_BARS = growWithText(68);
/** The same for the bar of nodes at the bottom. */
export const ROOM_OF_PALETTE = growWithText(76);
/** In such a low window, the tools at the lower edge fold away while somebody is at work in a node: see surface.css. */
const LOW_WINDOW = '(height < 30rem)';
/** From afar, the way back to the last message stands above the bar of nodes. */
const ROOM_OF_WAY_BACK = growWithText(40);
const PADDING = {
  top: `${ROOM_OF_BARS}px`,
  x: '40px',
  bottom: `${ROOM_OF_PALETTE + ROOM_OF_WAY_BACK}px`,
} as const;
/** How to show the whole graph. A single node does not fill the window. */
export const FIT_OPTIONS = { padding: PADDING, maxZoom: 1 };

/** What lies over the canvas below a node in which somebody is at work. */
export function readRoomBelowWork(): number {
  return globalThis.window?.matchMedia(LOW_WINDOW).matches ? growWithText(8) : ROOM_OF_PALETTE;
}

/** Somebody may have chosen a larger text in their system. Outside a page there is none. */
export function growWithText(pixels: number): number {
  return globalThis.document ? pixels * readTextScale() : pixels;
}
