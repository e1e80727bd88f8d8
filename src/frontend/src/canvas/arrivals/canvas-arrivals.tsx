import { useMcpCommandBridge } from './agents/use-mcp-command-bridge.js';
import { useAssistantEvents } from './assistant-events/use-assistant-events.js';
import { useCanvasDrop } from './drop/use-canvas-drop.js';
import { useGateInsertion } from './gates/use-gate-insertion.js';

/** Everything that changes the graph from outside. It draws nothing. */
export function CanvasArrivals() {
  useAssistantEvents();
  useCanvasDrop();
  useGateInsertion();
  useMcpCommandBridge();
  return null;
}
