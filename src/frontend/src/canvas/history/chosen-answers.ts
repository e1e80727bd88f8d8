/*
 * Adds the chosen answers of a roundtable to the content of its node, so that a follow-up question
 * makes sense to the model. The choice is read from edges that carry an `answerIndex`. Changed
 * nodes are copies; the ones handed in stay as they are.
 */
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { nameAuthor } from '#shared/graph/message-author.js';
import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { answerOf, participantOf } from '../nodes/roundtable/response/roundtable-data.js';

/** Where the user goes on from single answers of a roundtable, its synthesis alone would not tell what they speak of. */
export function addChosenAnswers(nodes: CanvasNode[], edges: CanvasEdge[]): CanvasNode[] {
  const ids = new Set(nodes.map(({ id }) => id));
  // An answer counts if the edge leads to one of the given nodes. The check is against undefined
  // because index 0 is a valid choice.
  const choices = edges.filter(({ target, data }) => data?.answerIndex !== undefined && ids.has(target));
  if (choices.length === 0) return nodes;
  return nodes.map((node) => {
    const chosen = new Set(
      choices.filter(({ source }) => source === node.id).map(({ data }) => data?.answerIndex),
    );
    const results = listOf(node.data.roundtableResults) as RoundtableResult[];
    // `index` is the place in the full list of results, so filter and index must stay in this one
    // step. Chosen answers without text are dropped.
    const answers = results.filter((result, index) => chosen.has(index) && answerOf(result)).map(describe);
    if (answers.length === 0) return node;
    const content = [textOf(node.data.content), ...answers].filter(Boolean).join('\n\n');
    return { ...node, data: { ...node.data, content } };
  });
}

function describe(result: RoundtableResult): string {
  return `### The answer of ${nameAuthor(participantOf(result))}, from which the user goes on\n\n${answerOf(result)}`;
}
