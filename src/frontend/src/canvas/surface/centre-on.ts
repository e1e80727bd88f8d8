import type { ReactFlowInstance } from '@xyflow/react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { boxOf } from './near-view.js';

/** In pixels. */
const FIRST_LINES = 240;

/** The usual flight zooms out on its way, and would leave the view so when the user takes hold of it. */
export const MOVE = { duration: 380, interpolate: 'linear' } as const;

/** Moves the view to a node. Of a long answer one reads the beginning first. */
export function centreOn(
  { setCenter }: Pick<ReactFlowInstance, 'setCenter'>,
  node: CanvasNode,
  zoom: number,
): void {
  const { left, top, right, bottom } = boxOf(node);
  const middle = Math.min((top + bottom) / 2, top + FIRST_LINES);
  void setCenter((left + right) / 2, middle, { zoom, ...MOVE });
}
