import { readableTexts } from '../find/node-text.js';
import { NodeCard } from './node-card.js';
import type { CanvasNodeProps } from './node-component.js';

/** A node of a kind that this version does not know: what can be read of it. */
export function PlainNode({ type, data }: CanvasNodeProps) {
  return (
    <NodeCard title={data.label || 'Untitled'} kind={type}>
      {readableTexts(data)[0] ?? 'This version cannot show more of this node.'}
    </NodeCard>
  );
}
