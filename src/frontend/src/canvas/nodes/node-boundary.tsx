import type { ReactNode } from 'react';
import { Boundary } from '#lib/ui/boundary.js';
import { NodeCard } from './node-card.js';

/** A node whose data cannot be drawn says so in its own place, and the rest of the canvas goes on. */
export function NodeBoundary({ label, children }: { label?: unknown; children: ReactNode }) {
  return (
    <Boundary
      renderFailure={() => (
        <NodeCard title={typeof label === 'string' ? label : 'Node'}>
          This node cannot be shown. What it holds is still in the graph.
        </NodeCard>
      )}
    >
      {children}
    </Boundary>
  );
}
