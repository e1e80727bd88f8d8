import type { GraphViewport } from '#shared/graph/graph-records.js';
import type { CanvasOps, Point } from './canvas-ops.js';

/** The reason to follow a node that the user has just asked for: it comes into sight from wherever there was room for it. */
export const ASKED_FOR = 'new-node';

/** What only a canvas on the screen can do. The component that shows the graph lends it to the controller. */
export type CanvasView = {
  remeasure(nodeId: string): void;
  followNode(nodeId: string, reason: string): void;
  focusInput: CanvasOps['focusInput'];
  getCenter(): Point;
  toCanvasPosition(point: Point): Point;
  getViewport(): GraphViewport;
  showAll(): void;
};
