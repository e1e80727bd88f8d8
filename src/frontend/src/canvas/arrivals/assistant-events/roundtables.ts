import { newThreadId, randomId } from '../../../../../shared/graph/random-id.js';
import type { RoundtableConfig } from '../../../../../shared/graph/roundtable-config.js';
import { showToast } from '../../../lib/toast.js';
import type { WindowEvents } from '../../../lib/window-events.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { textIn } from '../../graph/node-fields.js';
import { sendRoundtable } from '../send-roundtable.js';
import { readMessage } from './read-message.js';

/** The assistant prepares a roundtable, which starts when the user or the assistant sends it. */
export function spawnRoundtable(
  canvas: CanvasOps,
  detail: WindowEvents['kestrelbay:lumora-canvas-spawn-roundtable'],
): void {
  const { nodeId, content, providers, source } = readMessage(detail);
  if (!nodeId || !content.trim() || providers.length < 2) return;
  const roundtableConfig: RoundtableConfig = {
    enabled: true,
    gpt: providers.includes('gpt'),
    claude: providers.includes('claude'),
    gemini: providers.includes('gemini'),
    grok: providers.includes('grok'),
    synthesisDepth: detail.synthesisDepth === 'detailed' ? 'detailed' : 'basic',
  };
  const node = {
    // The assistant may name a node that is there already.
    id: canvas.getNode(nodeId) ? `rt-${randomId(6)}` : nodeId,
    type: 'enhancedLumoraInput',
    position: canvas.getViewCenter(),
    style: { width: 560 },
    data: {
      label: 'Roundtable (spawned by Lumora)',
      userMessage: content,
      interactionState: 'ready',
      threadId: newThreadId(),
      roundtableConfig,
      source,
    },
  };
  canvas.setNodes((nodes) => [...nodes, node]);
  showToast(
    'Lumora spawned a Roundtable — Lumora can fire it via fire_roundtable, or click Send manually',
    4000,
  );
}

/** The assistant starts a roundtable that waits to be sent. */
export function fireRoundtable(
  canvas: CanvasOps,
  actions: ChatActions,
  { nodeId = '' }: WindowEvents['kestrelbay:lumora-canvas-fire-roundtable'],
): void {
  const node = canvas.getNode(nodeId);
  const message = textIn(node?.data.userMessage);
  if (node?.type !== 'enhancedLumoraInput' || !message.trim()) return;
  if ((node.data.interactionState ?? 'ready') === 'ready') sendRoundtable(actions, node, message);
}
