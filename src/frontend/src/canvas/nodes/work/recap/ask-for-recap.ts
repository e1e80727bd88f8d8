import type { MemoRequestBody } from '#shared/memory/memos.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { collectConnectedNodes } from '../../../history/connected-nodes.js';
import { trimTranscript } from '../../../history/memo/memo-request.js';
import { sortByConversation } from '../../../history/order-turns.js';
import { buildTurnMessages } from '../../../history/turn-messages.js';

/** What a model is asked, to look back on the conversation that leads to a node or, where none does, on all of the canvas. */
export function askForRecap(
  canvas: CanvasOps,
  nodeId: string,
  { task, feature }: { task: string; feature: string },
): MemoRequestBody {
  const conversation = gatherConversation(canvas, nodeId);
  if (!conversation) throw new Error('There is no conversation on this canvas yet.');
  return {
    messages: [
      { role: 'system', content: task },
      { role: 'user', content: conversation },
    ],
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    skipKeystones: true,
    feature,
  };
}

/** With the tools that were used, and what was decided. */
function gatherConversation(canvas: CanvasOps, nodeId: string): string {
  const upstream = collectConnectedNodes(canvas, nodeId).slice(1);
  const nodes = (upstream.length > 0 ? upstream : canvas.getNodes()).filter(
    ({ id, data }) => id !== nodeId && !data.bypassed,
  );
  const lines = sortByConversation(nodes, canvas.getEdges())
    .flatMap((node) => buildTurnMessages(node, { isForRoundtable: false }))
    .map(({ role, content }) => `${role === 'user' ? 'User' : 'Assistant'}: ${content}`);
  return trimTranscript(lines.join('\n\n'));
}
