import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

export type ContextEstimate = {
  /** Tokens of all that comes before the new message. */
  upstreamTokens: number;
  /** Tokens of the new message itself. */
  inputTokens: number;
  totalTokens: number;
  /** How many nodes add to it. */
  nodeCount: number;
  /** A baseline is what a provider really counted; all else is guessed from lengths. */
  mode: 'baseline' | 'estimate';
};

/** The system prompt, the tools and the memories, which the server adds. */
const ESTIMATE_OVERHEAD_TOKENS = 8000;

/** Of a text, or of anything else as it is written into a message. */
export function estimateValue(value: unknown): number {
  if (value === undefined || value === null) return 0;
  return estimateTokens(typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));
}

export function estimateNodeTokens(node: CanvasNode | undefined): number {
  if (!node || node.data.bypassed) return 0;
  const { type = '', data } = node;
  if (type === 'toolCall') return estimateCall(data);
  if (type === 'toolCallGroup') {
    return listOf(data.toolCalls).reduce<number>((sum, call) => sum + estimateCall(recordOf(call)), 0);
  }
  return estimateValue(payloadOf(type, data));
}

/** How much context the listed nodes and a new message come to. */
export function estimateContextTokens(
  nodeIds: Iterable<string>,
  nodes: CanvasNode[],
  draft: string,
): ContextEstimate {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const listed = [...nodeIds].flatMap((id) => byId.get(id) ?? []);
  const baseline = findBaseline(listed);
  const added = listed
    .filter((node) => !baseline || (node !== baseline && lastTime(node) > recordedAt(baseline)))
    .map(estimateNodeTokens)
    .filter((tokens) => tokens > 0);
  const counted = baseline
    ? Number(baseline.data.actualInputTokens) + (Number(baseline.data.actualOutputTokens) || 0)
    : ESTIMATE_OVERHEAD_TOKENS;
  const upstreamTokens = added.reduce((sum, tokens) => sum + tokens, counted);
  const inputTokens = estimateValue(draft);
  return {
    upstreamTokens,
    inputTokens,
    totalTokens: upstreamTokens + inputTokens,
    nodeCount: added.length + (baseline ? 1 : 0),
    mode: baseline ? 'baseline' : 'estimate',
  };
}

/** The node that knows best what a provider has counted: all that is older is in its number. */
function findBaseline(nodes: CanvasNode[]): CanvasNode | undefined {
  return nodes
    .filter((node) => typeof node.data.actualInputTokens === 'number' && recordedAt(node))
    .reduce<CanvasNode | undefined>(
      (newest, node) => (newest && recordedAt(node) <= recordedAt(newest) ? newest : node),
      undefined,
    );
}

function recordedAt({ data }: CanvasNode): string {
  return textOf(data.tokensRecordedAt);
}

function lastTime(node: CanvasNode): string {
  return recordedAt(node) || textOf(node.data.timestamp) || textOf(node.data.createdAt);
}

function estimateCall({ toolName, toolResult, result }: JsonRecord): number {
  return estimateValue(toolName) + estimateValue(toolResult ?? result);
}

function payloadOf(type: string, data: NodeData): unknown {
  if (type.endsWith('Input')) return data.userMessage;
  if (type.endsWith('Response')) return restoreCode(textOf(data.content), data);
  const fields = findNodeKind(type)?.toldFields ?? [];
  // A script may have come to 0.
  return fields.map((field) => data[field]).find((value) => (value ?? '') !== '');
}
