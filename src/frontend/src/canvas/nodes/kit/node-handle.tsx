import { Handle, type HandleType, Position } from '@xyflow/react';

/** A point where edges meet a node: at its left what it gets, at its right what it gives. */
export function NodeHandle({ type, className }: { type: HandleType; className?: string }) {
  const isExit = type === 'source';
  return (
    <Handle
      type={type}
      position={isExit ? Position.Right : Position.Left}
      className={className}
      // By keyboard a connection begins here and ends with Enter on a node, which spares a stop at each of them.
      {...(isExit && { tabIndex: 0, role: 'button', 'aria-label': 'Connect with another node' })}
    />
  );
}
