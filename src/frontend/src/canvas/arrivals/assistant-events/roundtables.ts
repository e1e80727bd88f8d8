import { showToast } from '#lib/window/toast.js';
import type { WindowEvents } from '#lib/window/window-events.js';
import type { RoundtableConfig } from '#shared/graph/roundtable-config.js';
import { FAMILY_KEYS, mapFamilies } from '#shared/models/catalog.js';
import { newThreadId } from '#shared/values/random-id.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { sendRoundtable } from '../send-roundtable.js';
import { addPlaced, freeId, requireNode } from './node-changes.js';
import { readMessage } from './read-message.js';

/** The assistant prepares a roundtable, which starts when the user or the assistant sends it. */
export function spawnRoundtable(
  canvas: CanvasOps,
  detail: WindowEvents['kestrelbay:lumora-canvas-spawn-roundtable'],
): void {
  const { nodeId, content, providers, source } = readMessage(detail);
  if (!content.trim() || providers.length < 2) throw new Error('A roundtable needs a text and two models.');
  const roundtableConfig: RoundtableConfig = {
    enabled: true,
    ...mapFamilies((_provider, id) => providers.includes(FAMILY_KEYS[id])),
    synthesisDepth: detail.synthesisDepth === 'detailed' ? 'detailed' : 'basic',
  };
  const node = {
    id: freeId(canvas, nodeId, 'rt'),
    type: 'enhancedLumoraInput',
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
  addPlaced(canvas, node);
  showToast(
    'Lumora spawned a Roundtable — Lumora can fire it via fire_roundtable, or click Send manually',
    4000,
  );
}

/** The assistant starts a roundtable that waits to be sent. */
export function fireRoundtable(
  canvas: CanvasOps,
  actions: ChatActions,
  { nodeId }: WindowEvents['kestrelbay:lumora-canvas-fire-roundtable'],
): void {
  const node = requireNode(canvas, nodeId);
  const { userMessage, interactionState = 'ready' } = node.data;
  const message = textOf(userMessage);
  if (node.type !== 'enhancedLumoraInput' || !message.trim())
    throw new Error('There is nothing to send in it.');
  if (interactionState !== 'ready') throw new Error('The roundtable runs already.');
  sendRoundtable(actions, node, message);
}
