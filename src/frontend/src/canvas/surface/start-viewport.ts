import { getViewportForBounds } from '@xyflow/react';
import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { isOpenMessage } from '../files/join-file.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { type Box, boxOf, nearView, overlap, type Room, surround } from './near-view.js';
import { FAR_ZOOM, isTalk, QUESTION_SHARE, readQuestion } from './questions.js';
import { MARGIN, moveToShow, moveToWrite } from './show-new-node.js';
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
  return isOpenMessage(end) ? moveToWrite(endBox, view, element) : moveToShow(endBox, view, element);
}

/** Where the last conversation goes on. A message that begins another counts only where nothing has been said. */
function findEnd(nodes: CanvasNode[], edges: Graph['edges']): CanvasNode | undefined {
  const isBeginning = (node: CanvasNode) => isOpenMessage(node) && !findBefore(node, nodes, edges);
  return nodes.findLast((node) => isTalk(node) && !isBeginning(node)) ?? nodes.findLast(isTalk);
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
export function findEndsOfTalk({ nodes, edges }: Graph): Box[] {
  const end = findEnd(nodes, edges);
  // An empty message beside the conversation does not push it aside.
  return [...nodes.filter(isOpenMessage), ...(end ? [end] : [])].map(boxOf);
}

/**
 * Whether one sees with this view where a conversation goes on. Of a message that is being written, a part is enough: the
 * first letter brings all of it into sight.
 */
export function showsEndOfTalk(
  ends: readonly Box[],
  viewport: GraphViewport,
  room: Room,
  written?: Box,
): boolean {
  if (ends.length === 0) return true;
  if (viewport.zoom < READABLE_ZOOM) return false;
  const isWrittenInSight = written && overlap(written, nearView(viewport, room, 0));
  return isWrittenInSight || findShownEnd(ends, viewport, room) !== undefined;
}

function findShownEnd(ends: readonly Box[], viewport: GraphViewport, room: Room): Box | undefined {
  const { left, top, right, bottom } = nearView(viewport, room, 0);
  const [firstLine, least] = [top + ROOM_OF_BARS / viewport.zoom, SEEN_PART / viewport.zoom];
  return ends.findLast(
    (box) =>
      // The lower edge is where one writes, or reads on.
      box.bottom <= bottom &&
      box.bottom - Math.max(box.top, firstLine) >= Math.min(least, box.bottom - box.top) &&
      Math.min(box.right, right) - Math.max(box.left, left) >= Math.min(least, box.right - box.left),
  );
}

/**
 * The same view where the canvas has become narrower or wider since: its middle stays in the middle, and the place where a
 * conversation goes on is whole. Of an answer that is longer than the window, one sees what one saw of it.
 */
export function fitToWidth(
  graph: Graph,
  viewport: GraphViewport,
  { widthBefore, element }: { widthBefore: number; element: HTMLElement },
): GraphViewport {
  const { clientWidth, clientHeight } = element;
  const end = findShownEnd(findEndsOfTalk(graph), viewport, { clientWidth: widthBefore, clientHeight });
  const view = { ...viewport, x: viewport.x + (clientWidth - widthBefore) / 2 };
  if (!end) return view;
  const isLong = (end.bottom - end.top) * view.zoom > clientHeight - ROOM_OF_BARS - ROOM_OF_PALETTE;
  return isLong ? { ...view, x: moveToShow(end, view, element).x } : moveToWrite(end, view, element);
}
