import type { CanvasOps, Point } from './canvas-ops.js';

/** What only a canvas on the screen can do. The component that shows the graph lends it to the controller. */
export type CanvasView = {
  remeasure(nodeId: string): void;
  followNode: CanvasOps['followNode'];
  showNode: CanvasOps['showNode'];
  focusInput: CanvasOps['focusInput'];
  getCenter(): Point;
  toCanvasPosition(point: Point): Point;
  getViewport: CanvasOps['getViewport'];
  showAll(): void;
};
