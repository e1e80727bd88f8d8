import { type CoordinateExtent, getViewportForBounds } from '@xyflow/react';
import type { GraphViewport } from '../../../../shared/graph/graph-records.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { boxOf, surround } from './near-view.js';

export const ZOOM_RANGE = { minZoom: 0.03, maxZoom: 4 };
const FARTHEST = 10_000_000;
/**
 * No graph reaches as far. Dragging in the small map goes faster the farther one gets, up to places from which the widget
 * cannot compute a way back.
 */
export const PAN_RANGE: CoordinateExtent = [
  [-FARTHEST, -FARTHEST],
  [FARTHEST, FARTHEST],
];
/** In pixels: the top bar and, in their first places, the bars of models and nodes lie over the upper part. */
export const ROOM_OF_BARS = 184;
/** The same for the small map at the bottom. */
export const ROOM_OF_MAP = 128;
const PADDING = { top: `${ROOM_OF_BARS}px`, x: '40px', bottom: `${ROOM_OF_MAP}px` } as const;
/** How to show the whole graph. A single node does not fill the window. */
export const FIT_OPTIONS = { padding: PADDING, maxZoom: 1 };

/** Where the view begins; nothing when the widget itself can fit the whole graph, having all its nodes. */
export function chooseStartViewport(state: CanvasState, element: HTMLElement): GraphViewport | undefined {
  if (state.viewport) return state.viewport;
  if (state.undrawnNodes.size === 0) return undefined;
  const { left, top, right, bottom } = state.nodes.map(boxOf).reduce(surround);
  const bounds = { x: left, y: top, width: right - left, height: bottom - top };
  return getViewportForBounds(
    bounds,
    element.clientWidth,
    element.clientHeight,
    ZOOM_RANGE.minZoom,
    FIT_OPTIONS.maxZoom,
    FIT_OPTIONS.padding,
  );
}
