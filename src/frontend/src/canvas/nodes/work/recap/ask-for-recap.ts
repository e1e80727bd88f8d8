import type { MemoAnswer, MemoRequestBody } from '../../../../../../shared/memos.js';
import { sendJson } from '../../../../lib/api.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { collectConnectedNodeIds } from '../../../history/connected-nodes.js';
import { trimTranscript } from '../../../history/memo/memo-request.js';
import { sortByConversation } from '../../../history/order-turns.js';
import { buildTurnMessages } from '../../../history/turn-messages.js';

/** Has a model look back on the conversation that leads to a node or, where none does, on all of the canvas. */
export async function askForRecap(
  canvas: CanvasOps,
  nodeId: string,
  { task, feature }: { task: string; feature: string },
): Promise<MemoAnswer> {
  const conversation = gatherConversation(canvas, nodeId);
  if (!conversation) throw new Error('There is no conversation on this canvas yet.');
  const answer = await sendJson<MemoAnswer>('POST', '/api/memo/generate', {
    messages: [
      { role: 'system', content: task },
      { role: 'user', content: conversation },
    ],
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    skipKeystones: true,
    feature,
  } satisfies MemoRequestBody);
  // Nobody could tell from its lists what is missing.
  if (answer.truncated) throw new Error('The answer became too long for this model. Please try again.');
  return answer;
}

/** With the tools that were used, and what was decided. */
function gatherConversation(canvas: CanvasOps, nodeId: string): string {
  const upstream = collectConnectedNodeIds(canvas, nodeId).slice(1);
  const nodes = canvas
    .getNodes()
    .filter(({ id, data }) => id !== nodeId && !data.bypassed)
    .filter(({ id }) => upstream.length === 0 || upstream.includes(id));
  const lines = sortByConversation(nodes, canvas.getEdges())
    .flatMap((node) => buildTurnMessages(node, { isForRoundtable: false }))
    .map(({ role, content }) => `${role === 'user' ? 'User' : 'Assistant'}: ${content}`);
  return trimTranscript(lines.join('\n\n'));
}
