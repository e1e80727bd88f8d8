/*
 * Walks the edges backwards from a node and joins what the nodes before it hold into one text, a
 * headed block for each piece.
 */
import { restoreCode } from '#shared/graph/moved-code.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { toText } from '../../../graph/to-text.js';

/**
 * The first of these that is neither null nor undefined is used, even if its text turns out empty.
 */
const TEXT_FIELDS = ['content', 'markdownContent', 'text', 'microRendering', 'toolResult'];

/** What the nodes say that lead to this one, the farthest first. */
export function gatherUpstreamText(canvas: Pick<CanvasOps, 'getEdges' | 'getNode'>, nodeId: string): string {
  const edges = canvas.getEdges();
  const expanded = new Set<string>();
  const blocks: string[] = [];

  function expand(targetId: string): void {
    // Ends the walk at a loop, which would otherwise recurse without end.
    if (expanded.has(targetId)) return;
    expanded.add(targetId);
    for (const { source } of edges.filter(({ target }) => target === targetId)) {
      // Goes first, so that what lies farther back is added before the source's own text.
      expand(source);
      const { type, data = {} } = canvas.getNode(source) ?? {};
      const field = TEXT_FIELDS.find((name) => (data[name] ?? null) !== null);
      const text = field ? restoreCode(toText(data[field]), data).trim() : '';
      if (text) blocks.push(`--- from ${textOf(type) || 'node'} (${source}) ---\n${text}`);
    }
  }

  expand(nodeId);
  return blocks.join('\n\n');
}
