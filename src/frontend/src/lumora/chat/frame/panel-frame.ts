import { clamp } from '#shared/values/clamp.js';

/** Where the panel stands, in pixels of the window. */
export type PanelFrame = { x: number; y: number; w: number; h: number };

/** The room for it: the window below the lower edge of the navigation bar. */
export type Room = { width: number; height: number; top: number };

/** The sides of the panel that a handle moves, such as "n" or "se". */
export type Handle = 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw';

export const LUMORA_CHAT_DEFAULT_WIDTH = 380;
export const LUMORA_CHAT_DEFAULT_HEIGHT = 560;
export const LUMORA_CHAT_MIN_WIDTH = 320;
export const LUMORA_CHAT_MIN_HEIGHT = 360;

const FROM_RIGHT = 32;
const LEAST_FROM_LEFT = 20;
const FROM_TOP = 80;
const FROM_BOTTOM = 20;
const BELOW_BAR = 12;
const SLIP = 3;

/** At the right side of the window, where the screens make room for it from top to bottom. */
export function defaultFrame({ width, height, top }: Room, w = LUMORA_CHAT_DEFAULT_WIDTH): PanelFrame {
  const y = Math.max(top + BELOW_BAR, FROM_TOP);
  return {
    x: Math.max(LEAST_FROM_LEFT, width - w - FROM_RIGHT),
    y,
    w,
    h: Math.max(LUMORA_CHAT_DEFAULT_HEIGHT, height - y - FROM_BOTTOM),
  };
}

/** Where it stands, by what the user has chosen of it. Only at its first place is it as high as the window. */
export function chosenFrame({ x, y, w, h }: Partial<PanelFrame>, room: Room): PanelFrame {
  const first = defaultFrame(room, w);
  if (x === undefined || y === undefined) return { ...first, h: h ?? first.h };
  return { x, y, w: first.w, h: h ?? LUMORA_CHAT_DEFAULT_HEIGHT };
}

/** Whether the user has put it elsewhere. A hand that slips has not, nor one that only pulls at a side. */
export function isMoved({ x, y, w }: PanelFrame, room: Room): boolean {
  const first = defaultFrame(room, w);
  return Math.max(Math.abs(x - first.x), Math.abs(y - first.y)) > SLIP;
}

/** Where there is too little room, the header stays in sight. */
export function moveFrame(
  start: PanelFrame,
  dx: number,
  dy: number,
  { width, height, top }: Room,
): PanelFrame {
  return {
    ...start,
    x: Math.max(0, Math.min(width - start.w, start.x + dx)),
    y: Math.max(top, Math.min(height - start.h, start.y + dy)),
  };
}

/** The sides that the handle does not move stay where they are. */
export function resizeFrame(
  start: PanelFrame,
  handle: Handle,
  dx: number,
  dy: number,
  { width, height, top }: Room,
): PanelFrame {
  let { x, y, w, h } = start;
  if (handle.includes('e')) w = clamp(w + dx, LUMORA_CHAT_MIN_WIDTH, width - x);
  if (handle.includes('s')) h = clamp(h + dy, LUMORA_CHAT_MIN_HEIGHT, height - y);
  if (handle.includes('w')) {
    w = clamp(w - dx, LUMORA_CHAT_MIN_WIDTH, start.w + x);
    x += start.w - w;
  }
  if (handle.includes('n')) {
    h = clamp(h - dy, LUMORA_CHAT_MIN_HEIGHT, start.h + y - top);
    y += start.h - h;
  }
  return { x, y, w, h };
}

/** The nearest frame that the window has room for. */
export function fitFrame(frame: PanelFrame, room: Room): PanelFrame {
  const w = clamp(frame.w, LUMORA_CHAT_MIN_WIDTH, room.width);
  const h = clamp(frame.h, LUMORA_CHAT_MIN_HEIGHT, room.height - room.top);
  return moveFrame({ ...frame, w, h }, 0, 0, room);
}
