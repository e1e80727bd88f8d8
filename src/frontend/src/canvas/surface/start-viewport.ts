import { type CoordinateExtent, getViewportForBounds } from '@xyflow/react';
import type { CanvasNode, GraphViewport } from '../../../../shared/graph/graph-records.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { FIRST_INPUT_ID } from '../controller/starting-graph.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { boxOf, surround } from './near-view.js';

export const ZOOM_RANGE = { minZoom: 0.03, maxZoom: 4 };
/** The first input, and what tells the model of the user. */
const NEW_GRAPH_SIZE = 2;
const FARTHEST = 10_000_000;
/**
 * No graph reaches as far. Dragging in the small map goes faster the farther one gets, up to places from which the widget
 * cannot compute a way back.
 */
export const PAN_RANGE: CoordinateExtent = [
  [-FARTHEST, -FARTHEST],
  [FARTHEST, FARTHEST],
];
/** In pixels: the top bar and, in its first place, the bar of models lie over the upper part. */
export const ROOM_OF_BARS = 124;
/** The same for the bar of nodes and the small map at the bottom. */
export const ROOM_OF_MAP = 184;
const PADDING = { top: `${ROOM_OF_BARS}px`, x: '40px', bottom: `${ROOM_OF_MAP}px` } as const;
/** How to show the whole graph. A single node does not fill the window. */
export const FIT_OPTIONS = { padding: PADDING, maxZoom: 1 };

/** What somebody has just begun opens with the field to write in. */
function centre({ x, y }: CanvasNode['position'], element: HTMLElement): GraphViewport {
  const middle = (length: number, size: number) => Math.round((length - size) / 2);
  return {
    x: middle(element.clientWidth, INPUT_NODE_SIZE.width) - x,
    y: middle(element.clientHeight, INPUT_NODE_SIZE.height) - y,
    zoom: 1,
  };
}

/** Where the view begins; nothing when the widget itself can fit the whole graph, having all its nodes. */
export function chooseStartViewport(state: CanvasState, element: HTMLElement): GraphViewport | undefined {
  if (state.viewport) return state.viewport;
  const input = state.nodes.find(({ id }) => id === FIRST_INPUT_ID);
  if (input && state.nodes.length <= NEW_GRAPH_SIZE) return centre(input.position, element);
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
