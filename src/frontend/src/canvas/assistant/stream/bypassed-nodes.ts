/*
 * Turns the bypassed nodes that lead to an input node into short texts for the request. Each
 * connected node is described according to its type, and one that yields only blank text is
 * dropped, as are nodes that are not bypassed. Results of tools are shortened by their own limits
 * before the limit for the whole node applies.
 */
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { collectConnectedNodes } from '../../history/connected-nodes.js';

/** What the model does not get to read, but can still search with a tool. */
type BypassedNodeDigest = { id: string; type: string; content: string; timestamp: string | null };

const LONGEST_CONTENT = 5000;
const LONGEST_RESULT = 4000;
const LONGEST_GROUPED_RESULT = 1500;

export function collectBypassedNodeDigests(canvas: CanvasOps, inputNodeId: string): BypassedNodeDigest[] {
  return collectConnectedNodes(canvas, inputNodeId).flatMap((node) => {
    const { id, type = '', data } = node;
    const content = data.bypassed ? describe(node) : '';
    if (!content.trim()) return [];
    return [{ id, type, content: shorten(content), timestamp: data.timestamp ?? data.createdAt ?? null }];
  });
}

function describe({ type = '', data }: CanvasNode): string {
  if (type.endsWith('Input')) return textOf(data.userMessage);
  if (type.endsWith('Response')) return restoreCode(textOf(data.content), data);
  if (type === 'toolCall') {
    return `[tool: ${data.toolName}]\n${describeResult(data.toolResult ?? data.result, LONGEST_RESULT)}`;
  }
  // Other types, such as memos, yield an empty text and so no digest.
  if (type !== 'toolCallGroup') return '';
  return listOf(data.toolCalls)
    .map(recordOf)
    .map(({ toolName, toolResult, result }) => {
      return `[tool: ${textOf(toolName)}] ${describeResult(toolResult ?? result, LONGEST_GROUPED_RESULT)}`;
    })
    .join('\n\n');
}

function describeResult(result: unknown, longest: number): string {
  // `JSON.stringify` gives `undefined` for a missing result, so an empty string takes its place
  // before the cut.
  return typeof result === 'string' ? result : cutText(JSON.stringify(result) ?? '', longest);
}

function shorten(content: string): string {
  return shortenText(content, LONGEST_CONTENT, '\n[... node content truncated at 5000 chars]');
}
