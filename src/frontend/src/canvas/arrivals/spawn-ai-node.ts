import { showToast } from '#lib/window/toast.js';
import { FAMILY_KEYS, mapFamilies } from '#shared/models/catalog.js';
import { newThreadId, randomId } from '#shared/values/random-id.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ChatActions } from '../actions/chat-actions.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { changeForUser } from '../controller/user-changes.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { placeBelow } from '../layout/place-in-talk.js';

const INPUTS: Record<string, { type: string; label: string }> = {
  ...mapFamilies(({ family }, id) => ({
    type: `${FAMILY_KEYS[id]}Input`,
    label: `Continue with ${family}`,
  })),
  lumora: { type: 'lumoraInput', label: 'Continue chat' },
  local: { type: 'localChatInput', label: 'Continue with Local AI' },
};

/** Goes on from any node with another model: it gets an input node there, and waits for the user's message. */
export function createSpawnAINode(canvas: CanvasOps): Pick<ChatActions, 'spawnAINode'> {
  return {
    spawnAINode(sourceNodeId, provider) {
      const source = canvas.getNode(sourceNodeId);
      if (!source) {
        console.error(`[NodeCanvas] Source node ${sourceNodeId} not found for auto-spawn`);
        showToast('Error: Cannot find source node for chain continuation', 3000, 'error');
        return;
      }
      const input = ownValue(INPUTS, provider);
      if (!input) {
        console.error(`[NodeCanvas] Unknown AI type: ${provider}`);
        return;
      }
      const position = placeBelow(canvas, source, INPUT_NODE_SIZE);
      const id = randomId(6);
      const data = { label: `${input.label}...`, interactionState: 'ready', threadId: newThreadId() };
      const edge = {
        id: `auto-spawn-${sourceNodeId}-${id}`,
        source: sourceNodeId,
        target: id,
        type: 'default',
        style: { stroke: '#10b981', strokeWidth: 2, strokeDasharray: '8,4' },
      };
      changeForUser(canvas, () => {
        canvas.setNodes((nodes) => [
          ...nodes,
          { id, type: input.type, position, ...INPUT_NODE_SIZE, style: INPUT_NODE_SIZE, data },
        ]);
        canvas.setEdges((edges) => [...edges, edge]);
      });
      canvas.followNode(id, 'spawn');
      canvas.focusInput(id, { isAsked: true });
      showToast(`${input.label} spawned!`, 2000);
    },
  };
}
