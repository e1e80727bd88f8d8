import { getViewportForBounds } from '@xyflow/react';
import { readFreeWidth } from '#lib/ui/room-for-panel.js';
import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { isOpenMessage } from '../files/join-file.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { freeView, growBack, MARGIN, moveToShow, moveToWrite } from './move-to-show.js';
import { type Box, boxOf, nearView, overlap, type Room, surround } from './near-view.js';
import { FAR_ZOOM, isTalk, QUESTION_SHARE, readQuestion } from './questions.js';
import { FIT_OPTIONS, READABLE_ZOOM, ROOM_OF_BARS, ROOM_OF_PALETTE, ZOOM_RANGE } from './view-frame.js';

type Graph = Pick<CanvasState, 'nodes' | 'edges'>;

/** The whole graph if it can be read so, else the end of the conversation. Nothing in an empty graph. */
export function findStart(graph: Graph, element: HTMLElement): GraphViewport | undefined {
  if (graph.nodes.length === 0) return undefined;
  const whole = fitAll(graph.nodes.map(boxOf).reduce(surround), element);
  return (whole.zoom < 1 && findEndOfTalk(graph, element)) || whole;
}

/** The whole graph. Where its nodes are too small to be read, there is room beside them for the questions. */
export function findOverview(nodes: CanvasNode[], element: HTMLElement): GraphViewport | undefined {
  if (nodes.length === 0) return undefined;
  const box = nodes.map(boxOf).reduce(surround);
  const whole = fitAll(box, element);
  if (whole.zoom >= FAR_ZOOM || !nodes.some(readQuestion)) return whole;
  return fitAll(box, element, element.clientWidth * QUESTION_SHARE + 2 * MARGIN);
}

function fitAll({ left, top, right, bottom }: Box, element: HTMLElement, margin = MARGIN): GraphViewport {
  return getViewportForBounds(
    { x: left, y: top, width: right - left, height: bottom - top },
    element.clientWidth,
    element.clientHeight,
    ZOOM_RANGE.minZoom,
    FIT_OPTIONS.maxZoom,
    { ...FIT_OPTIONS.padding, x: `${margin}px` },
  );
}

/**
 * The last message in the middle, with as much of the answer and the question before it as there is room for. Of a long
 * answer one sees the end, above the next message.
 */
export function findEndOfTalk({ nodes, edges }: Graph, element: HTMLElement): GraphViewport | undefined {
  const end = findEnd(nodes, edges);
  if (!end) return undefined;
  const endBox = boxOfTalk(end);
  const room = { width: element.clientWidth, height: element.clientHeight - ROOM_OF_BARS - ROOM_OF_PALETTE };
  let box = endBox;
  for (let node = findBefore(end, nodes, edges); node; node = findBefore(node, nodes, edges)) {
    const larger = surround(box, boxOfTalk(node));
    if (larger.right - larger.left > room.width || larger.bottom - larger.top > room.height) {
      const isCut = larger.right - larger.left <= room.width;
      if (isCut && box === endBox) box = larger;
      break;
    }
    box = larger;
  }
  const centred = {
    x: Math.round((element.clientWidth - box.left - box.right) / 2),
    y: Math.round(ROOM_OF_BARS + (room.height - box.top - box.bottom) / 2),
    zoom: 1,
  };
  const view = moveToShow(box, centred, element);
  if (isOpenMessage(end)) return moveToWrite(endBox, view, element);
  return moveToShow({ ...endBox, top: Math.max(endBox.top, endBox.bottom - room.height) }, view, element);
}

/**
 * Where the last conversation goes on. A message that begins another counts only where nothing has been said. Where an
 * answer broke off, that is its message, which waits to be sent again.
 */
function findEnd(nodes: CanvasNode[], edges: Graph['edges']): CanvasNode | undefined {
  const isBeginning = (node: CanvasNode) => isOpenMessage(node) && !findBefore(node, nodes, edges);
  const last = nodes.findLast((node) => isTalk(node) && !isBeginning(node)) ?? nodes.findLast(isTalk);
  const asked = last && !isOpenMessage(last) && findBefore(last, nodes, edges);
  return asked && isOpenMessage(asked) ? asked : last;
}

function findBefore(node: CanvasNode, nodes: CanvasNode[], edges: Graph['edges']): CanvasNode | undefined {
  const sources = edges.filter(({ target }) => target === node.id).map(({ source }) => source);
  return nodes.find(
    (other) => sources.includes(other.id) && isTalk(other) && other.position.y <= node.position.y,
  );
}

/** Messages that have never been on a screen get the size of new ones. */
function boxOfTalk(node: CanvasNode): Box {
  return boxOf({ ...node, style: { ...INPUT_NODE_SIZE, ...node.style } });
}

/** In pixels of the screen: with less of a message in sight, the canvas looks empty. */
const SEEN_PART = 120;

/** Where conversations go on; none where nobody talks. */
export function findEndsOfTalk({ nodes, edges }: Graph): CanvasNode[] {
  const end = findEnd(nodes, edges);
  // An empty message beside the conversation does not push it aside.
  return [...nodes.filter(isOpenMessage), ...(end ? [end] : [])];
}

/**
 * Whether one sees with this view where a conversation goes on. Of a message that is being written, a part is enough: the
 * first letter brings all of it into sight.
 */
export function showsEndOfTalk(
  ends: readonly CanvasNode[],
  viewport: GraphViewport,
  room: Room,
  written?: CanvasNode,
): boolean {
  if (ends.length === 0) return true;
  if (viewport.zoom < READABLE_ZOOM) return false;
  const isWrittenInSight = written && overlap(boxOf(written), nearView(viewport, room, 0));
  return isWrittenInSight || findShownEnd(ends, viewport, room) !== undefined;
}

/** The message in which the user of this view will write. */
export function findShownMessage(graph: Graph, viewport: GraphViewport, room: Room): CanvasNode | undefined {
  return findShownEnd(findEndsOfTalk(graph).filter(isOpenMessage), viewport, room);
}

function findShownEnd(
  ends: readonly CanvasNode[],
  viewport: GraphViewport,
  room: Room,
): CanvasNode | undefined {
  const { left, top, right, bottom } = nearView(viewport, room, 0);
  const [firstLine, least] = [top + ROOM_OF_BARS / viewport.zoom, SEEN_PART / viewport.zoom];
  return ends.findLast((node) => {
    const box = boxOf(node);
    const middle = (box.left + box.right) / 2;
    return (
      // The lower edge is where one writes, or reads on.
      box.bottom <= bottom &&
      box.bottom - Math.max(box.top, firstLine) >= Math.min(least, box.bottom - box.top) &&
      middle > left &&
      middle < right
    );
  });
}

/** How much of the canvas one sees beside a panel that lies over it. */
export function readFreeRoom({ clientWidth, clientHeight }: Room): Room {
  return { clientWidth: readFreeWidth(clientWidth), clientHeight };
}

/**
 * The same view where there is less or more room for the canvas since, as beside the assistant's panel: its middle stays in
 * the middle, and what the user has used last, or else the place where a conversation goes on, is whole. Of what is longer
 * than the window or goes on below it, the first line that one sees stays where it is.
 */
export function fitToRoom(
  graph: Graph,
  viewport: GraphViewport,
  { before, element, usedId }: { before: Room; element: HTMLElement; usedId?: string | undefined },
): GraphViewport {
  const room = readFreeRoom(element);
  const view = { ...viewport, x: viewport.x + (room.clientWidth - before.clientWidth) / 2 };
  if (viewport.zoom < READABLE_ZOOM) return view;
  const used = graph.nodes.filter(({ id }) => id === usedId);
  const end = findShownEnd([...findEndsOfTalk(graph), ...used], viewport, before);
  const height = room.clientHeight - ROOM_OF_BARS - ROOM_OF_PALETTE;
  if (end && (boxOf(end).bottom - boxOf(end).top) * view.zoom <= height) {
    return moveToWrite(boxOf(end), view, element);
  }
  const seen = freeView(viewport, before);
  const middle = (seen.left + seen.right) / 2;
  const isRead = (node: CanvasNode) =>
    isTalk(node) && overlap(boxOf(node), { ...seen, left: middle, right: middle });
  const read = end ?? graph.nodes.findLast(isRead);
  if (!read) return growBack(view, element);
  const box = boxOf(read);
  const firstLine = Math.max(box.top, seen.top);
  return moveToWrite({ ...box, top: firstLine, bottom: firstLine }, view, element);
}
