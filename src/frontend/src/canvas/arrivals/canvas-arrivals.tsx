import { useMcpCommandBridge } from './agents/use-mcp-command-bridge.js';
import { useCanvasDrop } from './drop/use-canvas-drop.js';
import { useGateInsertion } from './gates/use-gate-insertion.js';

/** What changes the graph from outside while it is shown as a canvas. It draws nothing. */
export function CanvasArrivals() {
  useCanvasDrop();
  useGateInsertion();
  useMcpCommandBridge();
  return null;
}
