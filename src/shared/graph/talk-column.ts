import type { CanvasNode } from './graph-records.js';

/**
 * The width of every node that shows what is said, so that a conversation is a column. It fits beside the assistant's
 * panel in a small window.
 */
export const TALK_WIDTH = 640;
/** The gap between a node and what follows it. */
export const GAP_BELOW = 32;

/**
 * The height that a message is taken to have until the canvas has drawn it. Then the canvas moves all that follows to
 * where it belongs.
 */
export const UNDRAWN_HEIGHT = { question: 240, answer: 280 };

/** Between the messages of conversations that were held elsewhere. */
export const TALK_EDGE_COLOR = '#4A90E2';

/** Hands out places from top to bottom, for conversations that were held elsewhere. */
export function createTalkColumn(x: number) {
  let y = 0;
  return function take(height: number): CanvasNode['position'] {
    const place = { x, y };
    y += height + GAP_BELOW;
    return place;
  };
}
