import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';

/** Nodes that the user has put there to show a tool's result, and that have none yet, take the next one that a model gets. */
export function fillWaitingNodes(
  canvas: CanvasOps,
  { toolName, toolArgs, toolResult }: { toolName: string; toolArgs: unknown; toolResult: unknown },
): void {
  const types = canvas
    .getCustomNodes()
    .filter(({ toolMapping }) => ownValue(toolMapping ?? {}, toolName) === true)
    .map(({ id }) => CUSTOM_NODE_PREFIX + id);
  if (types.length === 0) return;
  for (const { id, type = '', data } of canvas.getNodes()) {
    if (!types.includes(type) || data.toolResult !== undefined) continue;
    canvas.updateNodeData(id, { toolName, toolArgs, toolResult, status: 'success' });
  }
}
