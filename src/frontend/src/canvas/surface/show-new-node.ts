import type { CanvasNode, GraphViewport, NodeSize } from '../../../../shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES } from '../../../../shared/graph/node-families.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { type Box, boxOf, nearView, overlap, surround } from './near-view.js';
import { ROOM_OF_BARS, ROOM_OF_MAP } from './start-viewport.js';
import { isWriting } from './use-canvas-keys.js';

type GraphReader = Pick<CanvasOps, 'getNode' | 'getEdges'>;

const MARGIN = 24;
/** An answer gets its next input node beside it, so that the view need not move again while the user reads. */
const NEXT_INPUT_ROOM = { width: 580, height: 255 };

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
  if (isWriting() && !(isLeading && findWrittenNodeId() === other?.id)) return undefined;

  const box = boxOf(node);
  if (isAnswer(node)) {
    box.right += NEXT_INPUT_ROOM.width;
    box.bottom = Math.max(box.bottom, box.top + NEXT_INPUT_ROOM.height);
  }
  // What the user may be reading or writing stays in sight: the answer before the node, the message it goes along with.
  const isKept = other && !isAnswer(node) && (isLeading || isAnswer(other));
  const size = { width: element.clientWidth, height: element.clientHeight };
  return moveToShow(isKept ? surround(boxOf(other), box) : box, viewport, size);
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

function findWrittenNodeId(): string | undefined {
  return document.activeElement?.closest<HTMLElement>('.react-flow__node')?.dataset.id;
}

function isAnswer({ type = '' }: CanvasNode): boolean {
  return CHAT_RESPONSE_TYPES.has(type);
}

/** The smallest move after which the whole box is in sight; of a box that is too large, its beginning. */
function moveToShow(box: Box, { x, y, zoom }: GraphViewport, size: NodeSize): GraphViewport {
  const slide = (offset: number, [start, end]: [number, number], [from, to]: [number, number]) =>
    Math.max(from - start * zoom, Math.min(offset, to - end * zoom));
  return {
    x: slide(x, [box.left, box.right], [MARGIN, size.width - MARGIN]),
    y: slide(y, [box.top, box.bottom], [ROOM_OF_BARS, size.height - ROOM_OF_MAP]),
    zoom,
  };
}
