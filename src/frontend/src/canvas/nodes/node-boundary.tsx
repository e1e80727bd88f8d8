import { Component, type ReactNode } from 'react';
import { NodeCard } from './node-card.js';

/** A node whose data cannot be drawn says so in its own place, and the rest of the canvas goes on. */
export class NodeBoundary extends Component<
  { label?: unknown; children: ReactNode },
  { hasFailed: boolean }
> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <NodeCard title={typeof this.props.label === 'string' ? this.props.label : 'Node'}>
        This node cannot be shown. What it holds is still in the graph.
      </NodeCard>
    );
  }
}
