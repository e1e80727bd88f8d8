import type { CanvasOps, Point } from '../controller/canvas-ops.js';

const STEP = 30;

/** Where a new node goes: beside `place` as soon as one stands there, since two that cover each other look like one. */
export function findOpenPlace(canvas: CanvasOps, place = canvas.getViewCenter()): Point {
  const isTaken = canvas
    .getNodes()
    .some(({ position: { x, y } }) => Math.hypot(x - place.x, y - place.y) < STEP / 2);
  return isTaken ? findOpenPlace(canvas, { x: place.x + STEP, y: place.y + STEP }) : place;
}
