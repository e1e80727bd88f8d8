import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { isOpenMessage } from '../files/join-file.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { TALK_GAP } from '../layout/place-in-talk.js';
import { freeView, moveToShow, moveToWrite, toReadable } from './move-to-show.js';
import { type Box, boxOf, isSameView, nearView, overlap, type Room, surround } from './near-view.js';
import { nodeIdAround } from './node-id-around.js';
import { isTalk } from './questions.js';
import { isWriting } from './use-canvas-keys.js';
import { growWithText, READABLE_ZOOM, ROOM_OF_BARS, ROOM_OF_PALETTE } from './view-frame.js';

type GraphReader = Pick<CanvasOps, 'getNode' | 'getEdges'>;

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
  node: CanvasNode,
  { viewport, element }: { viewport: GraphViewport; element: HTMLElement },
): GraphViewport | undefined {
  if (!isTurnInSight(canvas, node, nearView(viewport, element))) return undefined;
  const edge = canvas.getEdges().find(({ source, target }) => source === node.id || target === node.id);
  const isLeading = edge?.source === node.id;
  const other = canvas.getNode((isLeading ? edge?.target : edge?.source) ?? '');
  const writtenId = nodeIdAround(document.activeElement);
  if (isWriting() && !isFieldEmpty() && !(isLeading && writtenId === other?.id)) return undefined;

  const box = boxToShow(node);
  // What the user may be reading or writing stays in sight: the question of an answer, the message that a file goes along with.
  const view = other ? moveToShow(surround(boxOf(other), box), viewport, element) : viewport;
  // Where there is no room for both, the conversation counts.
  const isAside = other && !isTalk(node) && isTalk(other);
  const shown = isAside ? moveToShow(boxOf(other), view, element) : bringIntoSight(node, view, element);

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

/** Where the view shows a node that somebody has asked for, wherever it was. */
export function findViewOf(node: CanvasNode, viewport: GraphViewport, room: Room): GraphViewport {
  const box = boxToShow(node);
  const zoom = toReadable(viewport.zoom);
  const isNear = zoom === viewport.zoom && overlap(box, nearView(viewport, room, 0));
  if (isNear) return bringIntoSight(node, viewport, room);
  // The smallest move to something far away would leave it alone in a corner.
  const x = (room.clientWidth - (box.left + box.right) * zoom) / 2;
  const y = (room.clientHeight - (box.top + box.bottom) * zoom) / 2;
  return bringIntoSight(node, { x, y, zoom }, room);
}

function bringIntoSight(node: CanvasNode, view: GraphViewport, room: Room): GraphViewport {
  if (!isOpenMessage(node)) return moveToShow(boxToShow(node), view, room);
  const { clientWidth, clientHeight } = room;
  return moveToWrite(boxOf(node), view, { clientWidth, clientHeight: clientHeight - NOTICE_ROOM });
}

function boxToShow(node: CanvasNode): Box {
  const box = boxOf(node);
  if (isAnswer(node)) return { ...box, bottom: box.bottom + NEXT_INPUT_ROOM };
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
    current = findBefore(canvas, current);
  }
  return [...turn];
}

function findBefore(canvas: GraphReader, { id }: CanvasNode): CanvasNode | undefined {
  return canvas.getNode(canvas.getEdges().find(({ target }) => target === id)?.source ?? '');
}

/** Nobody wants to be led away from their own words. */
export function isWritingInNode(): boolean {
  return isWriting() && !isFieldEmpty() && nodeIdAround(document.activeElement) !== undefined;
}

/** The keyboard goes to the next message before the user does. */
function isFieldEmpty(): boolean {
  return document.activeElement instanceof HTMLTextAreaElement && document.activeElement.value === '';
}

function isAnswer({ type = '' }: CanvasNode): boolean {
  return CHAT_RESPONSE_TYPES.has(type);
}

/**
 * Where the view goes when an answer has ended and the next message waits below it. What is seen in part comes wholly into
 * sight, unless it would push out the first line that one sees of the answer, or what an agent has just added or the user has
 * asked for: then it waits for its first letter.
 */
export function findViewOfNext(
  canvas: GraphReader,
  message: CanvasNode,
  {
    viewport,
    element,
    news,
  }: { viewport: GraphViewport; element: HTMLElement; news?: CanvasNode | undefined },
): GraphViewport | undefined {
  const seen = freeView(viewport, element);
  const box = boxOf(message);
  if (viewport.zoom < READABLE_ZOOM || !overlap(box, seen)) return undefined;
  const next = moveToWrite(box, viewport, element);
  if (isSameView(next, viewport)) return undefined;
  const isWhole = (node: CanvasNode, view: GraphViewport) =>
    isSameView(moveToShow(boxOf(node), view, element), view);
  if (news && isWhole(news, viewport) && !isWhole(news, next)) return undefined;
  const answer = findBefore(canvas, message);
  const isRead = answer && overlap(boxOf(answer), seen);
  const isPushedOut = isRead && Math.max(boxOf(answer).top, seen.top) < freeView(next, element).top;
  return isPushedOut ? undefined : next;
}
