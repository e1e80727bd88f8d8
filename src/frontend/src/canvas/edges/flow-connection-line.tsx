import { type ConnectionLineComponentProps, getBezierPath } from '@xyflow/react';
import type { CanvasNode } from '#shared/graph/graph-records.js';

const COLOURS = { valid: '#10b981', invalid: '#ef4444' };

/** The line that follows the pointer while the user draws a connection. */
export function FlowConnectionLine({
  fromX,
  fromY,
  fromPosition,
  toX,
  toY,
  toPosition,
  connectionStatus,
}: ConnectionLineComponentProps<CanvasNode>) {
  const [path] = getBezierPath({
    sourceX: fromX,
    sourceY: fromY,
    sourcePosition: fromPosition,
    targetX: toX,
    targetY: toY,
    targetPosition: toPosition,
  });
  const isValid = connectionStatus === 'valid';
  const colour = connectionStatus ? COLOURS[connectionStatus] : '#3b82f6';
  return (
    <g className="connection-line" stroke={colour} fill="none">
      {isValid && <path d={path} strokeWidth={4} opacity={0.3} className="connection-line-glow" />}
      <path d={path} strokeWidth={2} strokeDasharray="8 4" opacity={0.8} className="connection-line-dashes" />
      <g transform={`translate(${toX} ${toY})`}>
        <circle
          r={12}
          strokeWidth={2}
          className={isValid ? 'connection-line-tip connection-line-tip-valid' : 'connection-line-tip'}
        />
        <text
          textAnchor="middle"
          dominantBaseline="central"
          fontSize={16}
          fill={colour}
          stroke="none"
          className={isValid ? 'connection-line-beat' : 'connection-line-fade'}
        >
          ●
        </text>
        <circle r={16} className="connection-line-ring" />
      </g>
    </g>
  );
}
