/*
 * Turns the text upstream of a node into a memo request, and the model's answer into a note on
 * that node. Both directions read the upstream through `readUpstream`, so the stored genus is that
 * of the graph when the answer arrives. A whole note also goes to the server; a stopped one stays
 * in the canvas.
 */
import { sendJson } from '#lib/server/api.js';
import type { SideQuestAside } from '#shared/lumora/side-quest-asides.js';
import type { MemoAnswer, MemoRequestBody } from '#shared/memory/memos.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { describeLostHalf, END_MISSING, STOPPED } from '../../../streams/stream-notices.js';
import { readUpstream } from './read-upstream.js';
import { REFLECTION_PROMPT } from './reflection-prompt.js';

/** What the model that wrote what leads to a node is asked, to look back on it. */
export function askForReflection(canvas: CanvasOps, nodeId: string, includeLayer1: boolean): MemoRequestBody {
  const { text, genus } = readUpstream(nodeId, { nodes: canvas.getNodes(), edges: canvas.getEdges() });
  if (!text) throw new Error('Connect a response node upstream first');
  return {
    messages: [
      { role: 'system', content: REFLECTION_PROMPT },
      { role: 'user', content: text },
    ],
    skipKeystones: !includeLayer1,
    targetGenus: genus,
    feature: `side-quest-${genus}`,
  };
}

export function takeReflection(
  canvas: CanvasOps,
  nodeId: string,
  includeLayer1: boolean,
  { memo: aside, truncated, stopped, problem, model }: Partial<MemoAnswer>,
): void {
  // An empty memo counts as missing too, even when the run was stopped before it wrote anything.
  if (!aside) throw new Error('No response from processing model');
  // This branch leaves `genus` and `includeLayer1` alone and sends nothing to the server.
  if (stopped) {
    // A whole note is worth more than half of another one.
    if (!canvas.getEvenDeleted(nodeId)?.data.aside)
      canvas.updateNodeData(nodeId, { aside, notice: problem ?? STOPPED, status: 'done' });
    else if (problem) throw new Error(describeLostHalf(problem, 'note'));
    return;
  }
  const { genus } = readUpstream(nodeId, { nodes: canvas.getNodes(), edges: canvas.getEdges() });
  const notice = truncated && END_MISSING;
  // The node is updated before the request goes out, and a failed request is swallowed, so the
  // user keeps the note either way.
  canvas.updateNodeData(nodeId, { aside, notice, status: 'done', genus, includeLayer1 });
  // The newest note is safe in the graph as well.
  sendJson('POST', '/api/side-quest-asides', {
    aside,
    nodeId,
    ...(canvas.projectId && { projectId: canvas.projectId }),
    timestamp: new Date().toISOString(),
    genus,
    includeLayer1,
    authorModel: model || 'processing-model',
  } satisfies SideQuestAside).catch(() => {});
}
