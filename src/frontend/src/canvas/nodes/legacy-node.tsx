import { Handle, Position } from '@xyflow/react';
import type { CanvasNodeProps, NodeFamily } from './node-component.js';

/** Stands for nodes that only earlier versions knew. */
function LegacyNode({ data }: CanvasNodeProps) {
  return (
    <div className="w-64 rounded-lg border border-line-strong border-dashed bg-panel px-3 py-2 text-sm">
      {/* What is connected still counts, so it stays in sight; nothing new can be connected. */}
      <Handle type="target" position={Position.Left} isConnectable={false} className="invisible" />
      <p className="truncate font-medium">{data.label || 'Legacy Node'}</p>
      <p className="text-ink-faint">This node type is no longer supported.</p>
      <Handle type="source" position={Position.Right} isConnectable={false} className="invisible" />
    </div>
  );
}

export const LEGACY_NODES: NodeFamily = {
  ai: LegacyNode,
  task: LegacyNode,
  zeroth: LegacyNode,
  contextGate: LegacyNode,
};
