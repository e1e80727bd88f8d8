import { readFreeWidth } from '#lib/ui/room-for-panel.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import type { GraphViewport } from '#shared/graph/graph-records.js';
import type { Point } from '../controller/canvas-ops.js';
import { type Box, nearView, type Room } from './near-view.js';
import { READABLE_ZOOM, ROOM_OF_BARS, ROOM_OF_PALETTE, readRoomBelowWork } from './view-frame.js';

export const MARGIN = 24;

/** What the user sees between the bars. */
export function freeView(view: GraphViewport, room: Room): Box {
  const { top, bottom, ...sides } = nearView(view, room, 0);
  return {
    ...sides,
    top: top + ROOM_OF_BARS / view.zoom,
    bottom: bottom - ROOM_OF_PALETTE / view.zoom,
  };
}

/** The smallest move after which the whole box is in sight; of a box that is too large, its beginning. */
export function moveToShow(
  box: Box,
  { x, y, zoom }: GraphViewport,
  { clientWidth, clientHeight }: Room,
  roomBelow = ROOM_OF_PALETTE,
): GraphViewport {
  const width = readFreeWidth(clientWidth);
  const slide = (offset: number, [start, end]: [number, number], [from, to]: [number, number]) =>
    Math.max(from - start * zoom, Math.min(offset, to - end * zoom));
  return {
    x: slide(x, [box.left, box.right], [MARGIN, width - MARGIN]),
    y: slide(y, [box.top, box.bottom], [ROOM_OF_BARS, clientHeight - roomBelow]),
    zoom,
  };
}

/**
 * Where a message to write in is shown, whatever has led there: whole, and large enough to be read. Where there is little
 * room, as beside the assistant's panel, it is as small as need be, and as large as before once there is more.
 */
export function moveToWrite(box: Box, view: GraphViewport, room: Room): GraphViewport {
  const wholeZoom = toReadable(readWholeZoom(view.zoom));
  const width = readFreeWidth(room.clientWidth) - 2 * MARGIN;
  const zoom = Math.min(wholeZoom, Math.max(READABLE_ZOOM, width / (box.right - box.left)));
  // Also after a restart, when the panel is closed.
  if (zoom < wholeZoom) store(STORAGE_KEYS.zoomBesidePanel, `${zoom} ${wholeZoom}`);
  const enlarged = zoomAround({ x: (box.left + box.right) / 2, y: box.top }, view, zoom);
  const roomBelow = readRoomBelowWork();
  // Of a message that is higher than the window, the end is shown, where one writes.
  const highest = (room.clientHeight - ROOM_OF_BARS - roomBelow) / zoom;
  return moveToShow({ ...box, top: Math.max(box.top, box.bottom - highest) }, enlarged, room, roomBelow);
}

/** The same view, as large as it was before a panel lay over the canvas. */
export function growBack(view: GraphViewport, room: Room): GraphViewport {
  const { clientWidth, clientHeight } = room;
  if (readFreeWidth(clientWidth) < clientWidth) return view;
  const middle = {
    x: (clientWidth / 2 - view.x) / view.zoom,
    y: (clientHeight / 2 - view.y) / view.zoom,
  };
  return zoomAround(middle, view, readWholeZoom(view.zoom));
}

/** Whoever asks for a node in an overview wants to read it. */
export function toReadable(zoom: number): number {
  return zoom < READABLE_ZOOM ? 1 : zoom;
}

function zoomAround(point: Point, { x, y, zoom }: GraphViewport, newZoom: number): GraphViewport {
  return { x: x + point.x * (zoom - newZoom), y: y + point.y * (zoom - newZoom), zoom: newZoom };
}

function readWholeZoom(zoom: number): number {
  const [shrunk, whole] = (readStored(STORAGE_KEYS.zoomBesidePanel) ?? '').split(' ').map(Number);
  return zoom === shrunk && whole ? whole : zoom;
}
