import { readAuthor } from '#shared/graph/message-author.js';
import { type RoundtableBody, type RoundtableReply, UNKNOWN_QUESTION } from '#shared/graph/roundtable-run.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { authorLine } from '../../../streams/message-author.js';

/** Asks for another synthesis of the same answers. */
export function askForSynthesis(canvas: CanvasOps, nodeId: string): RoundtableBody {
  return {
    synthesisOnly: true,
    roundtableResults: canvas.getNode(nodeId)?.data.roundtableResults,
    ...findQuestion(canvas, nodeId),
    // The synthesis is remembered, and what belongs to a private project must stay with it.
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    // The turn of a roundtable is called like its node.
    turnId: nodeId,
  };
}

export function takeSynthesis(
  canvas: CanvasOps,
  nodeId: string,
  { response, synthesisError, synthesisToolCalls, costBreakdown }: RoundtableReply,
): void {
  const { content, synthesisError: oldError } = canvas.getEvenDeleted(nodeId)?.data ?? {};
  // A whole synthesis is worth more than the excuse for a missing one.
  if (synthesisError && content && !oldError) throw new Error(synthesisError);
  canvas.updateNodeData(nodeId, {
    content: response ?? '',
    synthesisError,
    synthesisToolCalls: listOf(synthesisToolCalls),
    costBreakdown,
    // However the run itself ended, its answers have a synthesis now.
    error: undefined,
    canceled: undefined,
  });
}

/** What the roundtable was asked, as its input node still holds it. */
function findQuestion(canvas: CanvasOps, nodeId: string) {
  const edge = canvas.getEdges().find(({ target }) => target === nodeId);
  const source = edge && canvas.getNode(edge.source);
  const input = source?.type === 'enhancedLumoraInput' ? source : undefined;
  const { userMessage, roundtableConfig } = input?.data ?? {};
  const message = textOf(userMessage);
  return {
    message: input && message ? authorLine(readAuthor(input)) + message : UNKNOWN_QUESTION,
    roundtableConfig: roundtableConfig ?? { synthesisDepth: 'basic' },
  };
}
