import { sendJson } from '#lib/server/api.js';
import { readAuthor } from '#shared/graph/message-author.js';
import { type RoundtableBody, type RoundtableReply, UNKNOWN_QUESTION } from '#shared/graph/roundtable-run.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { listIn, textIn } from '../../../graph/node-fields.js';
import { authorLine } from '../../../streams/message-author.js';

/** Has the synthesis written again over the same answers; rejects with what went wrong. */
export async function regenerateSynthesis(canvas: CanvasOps, nodeId: string): Promise<void> {
  try {
    const { response, synthesisError, synthesisToolCalls, costBreakdown } = await sendJson<RoundtableReply>(
      'POST',
      '/api/roundtable/run',
      {
        synthesisOnly: true,
        roundtableResults: canvas.getNode(nodeId)?.data.roundtableResults,
        ...findQuestion(canvas, nodeId),
        // The synthesis is remembered, and what belongs to a private project must stay with it.
        currentGraphId: canvas.graphId,
        currentProjectId: canvas.projectId,
      } satisfies RoundtableBody,
    );
    const { content, synthesisError: oldError } = canvas.getNode(nodeId)?.data ?? {};
    // A whole synthesis is worth more than the excuse for a missing one.
    if (synthesisError && content && !oldError) throw new Error(synthesisError);
    canvas.updateNodeData(nodeId, {
      content: response ?? '',
      synthesisError,
      synthesisToolCalls: listIn(synthesisToolCalls),
      costBreakdown,
      // However the run itself ended, its answers have a synthesis now.
      error: undefined,
      canceled: undefined,
    });
  } catch (error) {
    console.error('Regenerate synthesis failed', error);
    throw error;
  }
}

/** What the roundtable was asked, as its input node still holds it. */
function findQuestion(canvas: CanvasOps, nodeId: string) {
  const edge = canvas.getEdges().find(({ target }) => target === nodeId);
  const source = edge && canvas.getNode(edge.source);
  const input = source?.type === 'enhancedLumoraInput' ? source : undefined;
  const { userMessage, roundtableConfig } = input?.data ?? {};
  const message = textIn(userMessage);
  return {
    message: input && message ? authorLine(readAuthor(input)) + message : UNKNOWN_QUESTION,
    roundtableConfig: roundtableConfig ?? { synthesisDepth: 'basic' },
  };
}
