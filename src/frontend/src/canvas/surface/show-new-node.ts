import type { CanvasNode, GraphViewport } from '../../../../shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES } from '../../../../shared/graph/node-families.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { type Box, boxOf, nearView, overlap, surround } from './near-view.js';
import { isWriting } from './use-canvas-keys.js';
import { ROOM_OF_BARS, ROOM_OF_MAP } from './view-frame.js';

type GraphReader = Pick<CanvasOps, 'getNode' | 'getEdges'>;

export const MARGIN = 24;
/** An answer gets its next input node beside it, so that the view need not move again while the user reads. */
const NEXT_INPUT_ROOM = { width: INPUT_NODE_SIZE.width + 60, height: INPUT_NODE_SIZE.height };

/**
 * Where the view goes when a node arrives: as little as it takes to show it. Nothing when the user is busy with another
 * part of the graph.
 */
export function findViewOfNew(
  canvas: GraphReader,
  nodeId: string,
  { viewport, element }: { viewport: GraphViewport; element: HTMLElement },
): GraphViewport | undefined {
  const node = canvas.getNode(nodeId);
  if (!node || !isTurnInSight(canvas, node, nearView(viewport, element))) return undefined;
  const edge = canvas.getEdges().find(({ source, target }) => source === nodeId || target === nodeId);
  const isLeading = edge?.source === nodeId;
  const other = canvas.getNode((isLeading ? edge?.target : edge?.source) ?? '');
  if (isWriting() && !isFieldEmpty() && !(isLeading && findWrittenNodeId() === other?.id)) return undefined;

  const box = boxToShow(node);
  // What the user may be reading or writing stays in sight: the answer before the node, the message it goes along with.
  const isKept = other && !isAnswer(node) && (isLeading || isAnswer(other));
  const view = moveToShow(isKept ? surround(boxOf(other), box) : box, viewport, element);
  // Where there is no room for both, the user wants to write rather than to read.
  return CHAT_INPUT_TYPES.has(node.type ?? '') ? moveToShow(box, view, element) : view;
}

/** Where the view is when the user comes back to a graph in which a node has arrived. */
export function findViewOnReturn(node: CanvasNode, viewport: GraphViewport): GraphViewport {
  return moveToShow(boxToShow(node), viewport, document.documentElement);
}

function boxToShow(node: CanvasNode): Box {
  const box = boxOf(node);
  if (!isAnswer(node)) return box;
  return {
    ...box,
    right: box.right + NEXT_INPUT_ROOM.width,
    bottom: Math.max(box.bottom, box.top + NEXT_INPUT_ROOM.height),
  };
}

/** Whether the user sees the node, the message that brought it about, or something between them. */
function isTurnInSight(canvas: GraphReader, node: CanvasNode, view: Box): boolean {
  const seen = new Set<CanvasNode>();
  let current: CanvasNode | undefined = node;
  while (current && !seen.has(current)) {
    if (overlap(boxOf(current), view)) return true;
    if (current !== node && CHAT_INPUT_TYPES.has(current.type ?? '')) return false;
    seen.add(current);
    const { id } = current;
    current = canvas.getNode(canvas.getEdges().find(({ target }) => target === id)?.source ?? '');
  }
  return false;
}

/** The keyboard goes to the next message before the user does. */
function isFieldEmpty(): boolean {
  return document.activeElement instanceof HTMLTextAreaElement && document.activeElement.value === '';
}

function findWrittenNodeId(): string | undefined {
  return document.activeElement?.closest<HTMLElement>('.react-flow__node')?.dataset.id;
}

function isAnswer({ type = '' }: CanvasNode): boolean {
  return CHAT_RESPONSE_TYPES.has(type);
}

/** The smallest move after which the whole box is in sight; of a box that is too large, its beginning. */
export function moveToShow(box: Box, { x, y, zoom }: GraphViewport, element: HTMLElement): GraphViewport {
  const { clientWidth: width, clientHeight: height } = element;
  const slide = (offset: number, [start, end]: [number, number], [from, to]: [number, number]) =>
    Math.max(from - start * zoom, Math.min(offset, to - end * zoom));
  return {
    x: slide(x, [box.left, box.right], [MARGIN, width - MARGIN]),
    y: slide(y, [box.top, box.bottom], [ROOM_OF_BARS, height - ROOM_OF_MAP]),
    zoom,
  };
}
