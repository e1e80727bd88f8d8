import { useEffect } from 'react';
import { useNavigation } from '#lib/window/navigation.js';
import { raise, useWindowEvent } from '#lib/window/window-events.js';
import { useChatActions } from '../../actions/chat-actions.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { addNote, connectByAssistant, moveNode, removeNode } from './node-changes.js';
import { addOrchestratorInput, fanOut } from './orchestrator.js';
import { fireRoundtable, spawnRoundtable } from './roundtables.js';
import { useAssistantRequest } from './use-assistant-request.js';
import { arrangeNodes, clearCanvas, createDecisionPoint } from './whole-canvas.js';

/** She would speak of nodes, and the user sees none. */
const CLASSIC = 'Classic: one conversation of the graph from top to bottom, without other nodes';

/** What the assistant does in the open graph, as her panel hands it on. */
export function useAssistantEvents(): void {
  const canvas = useCanvas();
  const actions = useChatActions();

  useWindowEvent('kestrelbay:request-view-context-republish', () => {
    const shownAs = useNavigation.getState().flowsSubView === 'chat' ? CLASSIC : 'canvas';
    raise('kestrelbay:lumora-view-context', { graphId: canvas.graphId, shownAs });
  });
  // She would go on working in a graph that is closed.
  useEffect(() => () => raise('kestrelbay:lumora-view-context', {}), []);

  useAssistantRequest('kestrelbay:lumora-canvas-spawn-roundtable', (detail) =>
    spawnRoundtable(canvas, detail),
  );
  useAssistantRequest('kestrelbay:lumora-canvas-fire-roundtable', (detail) =>
    fireRoundtable(canvas, actions, detail),
  );
  useAssistantRequest('kestrelbay:lumora-add-orchestrator-input', (detail) =>
    canvas.runTurn(() => addOrchestratorInput(canvas, detail)),
  );
  useWindowEvent('kestrelbay:orchestrator-input-submit', (detail) => {
    void canvas.runTurn(() => fanOut(canvas, actions, detail));
  });
  useAssistantRequest('kestrelbay:lumora-canvas-add-note', (detail) => addNote(canvas, detail));
  useAssistantRequest('kestrelbay:lumora-canvas-connect', (detail) => connectByAssistant(canvas, detail));
  useAssistantRequest('kestrelbay:lumora-canvas-move', (detail) => moveNode(canvas, detail));
  useAssistantRequest('kestrelbay:lumora-canvas-remove', (detail) => removeNode(canvas, detail));
  useAssistantRequest('kestrelbay:lumora-canvas-create-decision-point', (detail) =>
    createDecisionPoint(canvas, detail),
  );
  useAssistantRequest('kestrelbay:lumora-canvas-auto-layout', (detail) => {
    arrangeNodes(canvas, detail);
    // The part of the canvas that the user saw may be empty now.
    void canvas.settle().then(canvas.showAll);
  });
  useAssistantRequest('kestrelbay:lumora-canvas-clear', () => clearCanvas(canvas));
}
