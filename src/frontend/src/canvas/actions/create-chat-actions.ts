import { createSpawnAINode } from '../arrivals/spawn-ai-node.js';
import { createAssistantSubmitters } from '../assistant/assistant-submitters.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { createStreamSubmitters } from '../streams/stream-submitters.js';
import type { ChatActions } from './chat-actions.js';
import { createStreamControls } from './stream-controls.js';

/** Everything that conversation nodes may ask of the canvas. Each area adds the actions that it provides. */
export function createChatActions(canvas: CanvasOps): ChatActions {
  // Submitters hand over to each other, so all get the record that is still being filled.
  const actions = {} as ChatActions;
  return Object.assign(
    actions,
    createStreamControls(canvas, actions),
    createStreamSubmitters(canvas),
    createAssistantSubmitters(canvas, actions),
    createSpawnAINode(canvas),
  );
}
