/*
 * Finds input nodes whose message equals an answer in the same graph and writes that answer's
 * provider into their `source`. A message qualifies only if an edge leads to it straight from
 * another input node, which keeps a user's quotation below an answer out.
 */
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import {
  CHAT_INPUT_TYPES,
  CHAT_RESPONSE_TYPES,
  type ChatProvider,
  NODE_TYPE_PROVIDER,
} from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import { FORWARD_NOTE } from './forward-text.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

/** Graphs of early versions do not tell which messages are answers that were sent on. Their texts still do. */
export function nameEarlyAuthors(graph: Graph): Graph {
  const { nodes, edges } = graph;
  const inputs = new Set(nodes.filter(({ type = '' }) => CHAT_INPUT_TYPES.has(type)).map(({ id }) => id));
  const targets = new Set(edges.filter(({ source }) => inputs.has(source)).map(({ target }) => target));
  const isUnnamed = ({ id, data }: CanvasNode) =>
    inputs.has(id) && targets.has(id) && data.source === undefined && textOf(data.userMessage) !== '';
  // With nothing to name, the caller gets the very same object back and no answer text is
  // restored.
  if (!nodes.some(isUnnamed)) return graph;

  // Keyed by the full text: where two models gave the same answer, the later node's provider
  // counts.
  const answers = new Map<string, ChatProvider>();
  for (const { type = '', data } of nodes) {
    const provider = NODE_TYPE_PROVIDER[type];
    // Forwarded messages carry the answer with its code restored, so the key must be restored too
    // or it would not match.
    const text = provider && CHAT_RESPONSE_TYPES.has(type) && restoreCode(textOf(data.content), data);
    if (text) answers.set(text, provider);
  }
  const name = (node: CanvasNode): CanvasNode => {
    // Cuts off the list of files: "Pack light.", the note and its paths become "Pack light.".
    // Without a note, the whole message is compared.
    const author = isUnnamed(node) && answers.get(textOf(node.data.userMessage).split(FORWARD_NOTE)[0]!);
    return author ? { ...node, data: { ...node.data, source: author } } : node;
  };
  return { nodes: nodes.map(name), edges };
}
