import { getViewportForBounds } from '@xyflow/react';
import type { CanvasNode, GraphViewport } from '../../../../shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES } from '../../../../shared/graph/node-families.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { type Box, boxOf, surround } from './near-view.js';
import { moveToShow } from './show-new-node.js';
import { FIT_OPTIONS, ZOOM_RANGE } from './view-frame.js';

/**
 * Where the view begins: where the user has left it, else with the whole graph if it can be read so, else with the end of the
 * conversation. Nothing when the widget itself can fit the whole graph, having all its nodes.
 */
export function chooseStartViewport(state: CanvasState, element: HTMLElement): GraphViewport | undefined {
  if (state.viewport || state.nodes.length === 0) return state.viewport ?? undefined;
  const whole = fitAll(state.nodes.map(boxOf).reduce(surround), element);
  const end = whole.zoom < 1 && findEndOfTalk(state, element);
  return end || (state.undrawnNodes.size > 0 ? whole : undefined);
}

function fitAll({ left, top, right, bottom }: Box, element: HTMLElement): GraphViewport {
  return getViewportForBounds(
    { x: left, y: top, width: right - left, height: bottom - top },
    element.clientWidth,
    element.clientHeight,
    ZOOM_RANGE.minZoom,
    FIT_OPTIONS.maxZoom,
    FIT_OPTIONS.padding,
  );
}

/**
 * The next message, in the middle with the answer before it. A narrow window has the lines of the answer whole, and of a long
 * answer one sees the end, beside the message.
 */
function findEndOfTalk({ nodes, edges }: CanvasState, element: HTMLElement): GraphViewport | undefined {
  const end = nodes.findLast(isTalk);
  if (!end) return undefined;
  const sources = edges.filter(({ target }) => target === end.id).map(({ source }) => source);
  const before = nodes.find((node) => sources.includes(node.id) && isTalk(node));
  const endBox = boxOfTalk(end);
  const box = before ? surround(boxOfTalk(before), endBox) : endBox;
  const centred = {
    x: Math.round((element.clientWidth - box.left - box.right) / 2),
    y: Math.round((element.clientHeight - box.top - box.bottom) / 2),
    zoom: 1,
  };
  const view = moveToShow(box, centred, element);
  return { ...view, y: moveToShow(endBox, view, element).y };
}

/** Messages that have never been on a screen get the size of new ones. */
function boxOfTalk(node: CanvasNode): Box {
  return boxOf({ ...node, style: { ...INPUT_NODE_SIZE, ...node.style } });
}

function isTalk({ type = '' }: CanvasNode): boolean {
  return CHAT_INPUT_TYPES.has(type) || CHAT_RESPONSE_TYPES.has(type);
}
