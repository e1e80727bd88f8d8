import { showToast } from '#lib/window/toast.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { runFlow } from './run-flow.js';

/** Runs the graph, and shows on its display and script nodes what becomes of them. */
export async function startFlowRun(canvas: CanvasOps): Promise<void> {
  if (canvas.getNodes().some(({ type }) => type === 'codeNode')) {
    showToast('Script execution is disabled; Flow Run will pass through Script nodes.', 4000);
  }
  await runFlow(canvas, (nodeId, status, text) => {
    // On all other kinds of nodes these fields have a meaning of their own.
    const type = canvas.getNode(nodeId)?.type;
    if (type === 'textOutput') {
      canvas.updateNodeData(nodeId, { status, ...(text !== null && { runnerOutput: text }) });
    } else if (type === 'codeNode') {
      canvas.updateNodeData(nodeId, { status });
    }
    if (status === 'error') showToast(`Flow Run: ${text}`, 4000);
  });
}
