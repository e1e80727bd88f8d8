import { readFreeWidth } from '#lib/ui/room-for-panel.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { isOpenMessage } from '../files/join-file.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { TALK_GAP } from '../layout/place-in-talk.js';
import { type Box, boxOf, nearView, overlap, type Room, surround } from './near-view.js';
import { isTalk } from './questions.js';
import { isWriting } from './use-canvas-keys.js';
import { growWithText, READABLE_ZOOM, ROOM_OF_BARS, ROOM_OF_PALETTE } from './view-frame.js';

type GraphReader = Pick<CanvasOps, 'getNode' | 'getEdges'>;

export const MARGIN = 24;
/** A notice tells of a new message, and would cover the button that sends it. */
const NOTICE_ROOM = 56;
/** An answer gets its next input node below it, so that the view need not move again while the user reads. */
const NEXT_INPUT_ROOM = TALK_GAP.below + growWithText(INPUT_NODE_SIZE.height);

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
  // What the user may be reading or writing stays in sight: the question of an answer, the message that a file goes along with.
  const view = other ? moveToShow(surround(boxOf(other), box), viewport, element) : viewport;
  // Where there is no room for both, the conversation counts.
  const isAside = other && !isTalk(node) && isTalk(other);
  const shown = moveToShow(isAside ? boxOf(other) : box, view, element);

  // An answer goes on in the next step before its first words are read. They stay in sight, and where there is no room for
  // the new ones beside them, they stay where they are.
  const begun = findBegunAnswer(canvas, node);
  if (!begun || !overlap(boxOf(begun), nearView(viewport, element, 0))) return shown;
  const { zoom } = viewport;
  const { top, bottom } = boxOf(begun);
  if (bottom * zoom + viewport.y > element.clientHeight) return undefined;
  const isAtEnd = top * zoom + viewport.y < 0;
  if (isAtEnd) return shown;
  const y = Math.max(shown.y, ROOM_OF_BARS - top * zoom);
  return box.top * zoom + y < element.clientHeight - ROOM_OF_PALETTE ? { ...shown, y } : undefined;
}

/** Where the view is when the user comes back to a graph in which a node has arrived. */
export function findViewOnReturn(node: CanvasNode, viewport: GraphViewport): GraphViewport {
  // Whatever screen is open has the room that the canvas will have, beside the assistant's panel.
  return findViewOf(node, viewport, document.querySelector('main') ?? document.documentElement);
}

/** Where the view shows the node, wherever it was. */
export function findViewOf(node: CanvasNode, viewport: GraphViewport, room: Room): GraphViewport {
  const box = boxToShow(node);
  if (overlap(box, nearView(viewport, room, 0))) return moveToShow(box, viewport, room);
  // The smallest move to something far away would leave it alone in a corner.
  const { zoom } = viewport;
  const x = (room.clientWidth - (box.left + box.right) * zoom) / 2;
  const y = (room.clientHeight - (box.top + box.bottom) * zoom) / 2;
  return moveToShow(box, { x, y, zoom }, room);
}

function boxToShow(node: CanvasNode): Box {
  const box = boxOf(node);
  if (isAnswer(node)) return { ...box, bottom: box.bottom + NEXT_INPUT_ROOM };
  if (isOpenMessage(node)) return { ...box, bottom: box.bottom + NOTICE_ROOM };
  // Others have yet to get what they show, and grow with it.
  return isTalk(node) ? box : surround(box, boxOf({ ...node, measured: undefined }));
}

/** Whether the user sees the node, the message that brought it about, or something between them. */
function isTurnInSight(canvas: GraphReader, node: CanvasNode, view: Box): boolean {
  return listTurn(canvas, node).some((each) => overlap(boxOf(each), view));
}

/** What the model has said before in the same turn. */
function findBegunAnswer(canvas: GraphReader, node: CanvasNode): CanvasNode | undefined {
  if (!isAnswer(node) && !TOOL_NODE_TYPES.has(node.type ?? '')) return undefined;
  return listTurn(canvas, node).slice(1).find(isAnswer);
}

/** The node and what leads to it, up to the message that brought it about. */
function listTurn(canvas: GraphReader, node: CanvasNode): CanvasNode[] {
  const turn = new Set<CanvasNode>();
  let current: CanvasNode | undefined = node;
  while (current && !turn.has(current)) {
    turn.add(current);
    if (current !== node && QUESTION_TYPES.has(current.type ?? '')) break;
    const { id } = current;
    current = canvas.getNode(canvas.getEdges().find(({ target }) => target === id)?.source ?? '');
  }
  return [...turn];
}

/** The keyboard goes to the next message before the user does. */
function isFieldEmpty(): boolean {
  return document.activeElement instanceof HTMLTextAreaElement && document.activeElement.value === '';
}

/** The node in which the keyboard is. */
export function findWrittenNodeId(): string | undefined {
  return document.activeElement?.closest<HTMLElement>('.react-flow__node')?.dataset.id;
}

function isAnswer({ type = '' }: CanvasNode): boolean {
  return CHAT_RESPONSE_TYPES.has(type);
}

/** The smallest move after which the whole box is in sight; of a box that is too large, its beginning. */
export function moveToShow(
  box: Box,
  { x, y, zoom }: GraphViewport,
  { clientWidth, clientHeight }: Room,
): GraphViewport {
  const width = readFreeWidth(clientWidth);
  const slide = (offset: number, [start, end]: [number, number], [from, to]: [number, number]) =>
    Math.max(from - start * zoom, Math.min(offset, to - end * zoom));
  return {
    x: slide(x, [box.left, box.right], [MARGIN, width - MARGIN]),
    y: slide(y, [box.top, box.bottom], [ROOM_OF_BARS, clientHeight - ROOM_OF_PALETTE]),
    zoom,
  };
}

/**
 * The same for a message that one is to go on in. Beside a panel that lies over the canvas it is as small as need be, and as
 * large as before once there is room.
 */
export function moveToWrite(box: Box, view: GraphViewport, room: Room): GraphViewport {
  const wholeZoom = readWholeZoom(view.zoom);
  const width = readFreeWidth(room.clientWidth);
  const fittingZoom = Math.max(READABLE_ZOOM, (width - 2 * MARGIN) / (box.right - box.left));
  const zoom = width < room.clientWidth ? Math.min(wholeZoom, fittingZoom) : wholeZoom;
  // Also after a restart, when the panel is closed.
  if (zoom < wholeZoom) store(STORAGE_KEYS.zoomBesidePanel, `${zoom} ${wholeZoom}`);
  return moveToShow(box, { ...view, y: view.y + box.top * (view.zoom - zoom), zoom }, room);
}

function readWholeZoom(zoom: number): number {
  const [shrunk, whole] = (readStored(STORAGE_KEYS.zoomBesidePanel) ?? '').split(' ').map(Number);
  return zoom === shrunk && whole ? whole : zoom;
}

/**
 * Where the view goes when an answer has ended and the next message waits below it. What is seen in part comes wholly into
 * sight; below a long answer, which is still to be read, it waits for its first letter.
 */
export function findViewOfNext(box: Box, view: GraphViewport, room: Room): GraphViewport | undefined {
  const { left, top, right, bottom } = nearView(view, room, 0);
  const free = {
    ...{ left, right },
    top: top + ROOM_OF_BARS / view.zoom,
    bottom: bottom - ROOM_OF_PALETTE / view.zoom,
  };
  if (!overlap(box, free)) return undefined;
  const next = moveToWrite(box, view, room);
  return next.x === view.x && next.y === view.y && next.zoom === view.zoom ? undefined : next;
}
