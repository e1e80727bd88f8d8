import { useEffect, useRef } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { ChatInputData } from '../node-data.js';

/** Lets a node grow with its content from the moment it sends: the text box that its height was made for is gone. */
export function useResetHeightOnSend(nodeId: string, state: ChatInputData['interactionState'] = 'ready') {
  const canvas = useCanvas();
  const previousState = useRef(state);
  useEffect(() => {
    const hasSent = previousState.current === 'ready' && (state === 'processing' || state === 'sent');
    previousState.current = state;
    if (!hasSent) return;
    canvas.setNodes((nodes) => nodes.map((node) => (node.id === nodeId ? withoutHeight(node) : node)));
  }, [canvas, nodeId, state]);
}

/** The node as tall as its content. */
export function withoutHeight(node: CanvasNode): CanvasNode {
  const { height, style, ...rest } = node;
  if (height === undefined && style?.height === undefined) return node;
  const { height: _, ...otherStyles } = style ?? {};
  return { ...rest, ...(style && { style: otherStyles }) };
}
