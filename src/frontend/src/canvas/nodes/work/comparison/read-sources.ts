/*
 * Looks up nodes by id and reduces each to what a comparison shows of it: a label, a colour, a
 * text, and a note to stand in for an empty text.
 */
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import { COMPARISON_SOURCE_STYLES } from '../../kit/marks/comparison-sources.js';

export type ComparedSource = { id: string; label: string; colour: string; content: string; note: string };

const OTHER_COLOUR = '#94a3b8';
const MISSING = { label: 'Not found', colour: '#6b7280', content: '', note: 'Source node not found' };

/** The answers as they are on the canvas now. A text that still arrives is left out until it is whole. */
export function readSources(sourceIds: string[], nodes: CanvasNode[]): ComparedSource[] {
  return sourceIds.map((id) => {
    const node = nodes.find((node) => node.id === id);
    // An id without a node keeps its place, so there are as many results as ids, in the same
    // order.
    if (!node) return { id, ...MISSING };
    const { type = '', data } = node;
    const isStreaming = data.streamStatus === 'streaming';
    // A type without a style of its own is named by its label, then by its type.
    return {
      id,
      ...(ownValue(COMPARISON_SOURCE_STYLES, type) ?? {
        label: data.label || type || 'Response',
        colour: OTHER_COLOUR,
      }),
      content: isStreaming ? '' : textOf(data.content),
      note: isStreaming ? 'Streaming...' : 'No content',
    };
  });
}
