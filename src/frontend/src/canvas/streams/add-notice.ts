import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';

/** For the user alone: shown below what the node says, and below what was noticed before. */
export function addNotice(canvas: CanvasOps, nodeId: string, notice: string): void {
  const earlier = textOf(canvas.getEvenDeleted(nodeId)?.data.notice);
  canvas.updateNodeData(nodeId, { notice: earlier ? `${earlier}\n\n${notice}` : notice });
}
