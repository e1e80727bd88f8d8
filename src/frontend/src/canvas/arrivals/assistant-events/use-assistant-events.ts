import { isBuilt } from '../../../lib/features.js';
import { useWindowEvent } from '../../../lib/window-events.js';
import { useChatActions } from '../../actions/chat-actions.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { addNote, connectByAssistant, moveNode, removeNode } from './node-changes.js';
import { addOrchestratorInput, fanOut } from './orchestrator.js';
import { fireRoundtable, spawnRoundtable } from './roundtables.js';

/** What the assistant does on the canvas while the user talks to it elsewhere. */
export function useAssistantEvents(): void {
  const canvas = useCanvas();
  const actions = useChatActions();

  useWindowEvent('kestrelbay:lumora-canvas-spawn-roundtable', (detail) => {
    if (isBuilt('roundtable')) spawnRoundtable(canvas, detail);
  });
  useWindowEvent('kestrelbay:lumora-canvas-fire-roundtable', (detail) => {
    if (isBuilt('roundtable')) fireRoundtable(canvas, actions, detail);
  });
  useWindowEvent('kestrelbay:lumora-add-orchestrator-input', (detail) => {
    void canvas.runTurn(() => addOrchestratorInput(canvas, detail));
  });
  useWindowEvent('kestrelbay:orchestrator-input-submit', (detail) => {
    void canvas.runTurn(() => fanOut(canvas, actions, detail));
  });
  useWindowEvent('kestrelbay:lumora-canvas-add-note', (detail) => addNote(canvas, detail));
  useWindowEvent('kestrelbay:lumora-canvas-connect', (detail) => connectByAssistant(canvas, detail));
  useWindowEvent('kestrelbay:lumora-canvas-move', (detail) => moveNode(canvas, detail));
  useWindowEvent('kestrelbay:lumora-canvas-remove', (detail) => removeNode(canvas, detail));
}
