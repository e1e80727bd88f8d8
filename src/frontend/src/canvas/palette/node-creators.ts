import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { USER } from '#shared/graph/message-author.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { type KindCommand, PALETTE_KINDS } from '#shared/graph/node-kinds.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { FAMILY_KEYS, MODEL_FAMILIES, mapBy } from '#shared/models/catalog.js';
import { newThreadId, randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { readContextProfile } from '../controller/context-profile.js';
import { INPUT_NODE_SIZE, shownSize } from '../layout/node-size.js';
import { addInOpenPlace } from './open-place.js';

export type NodeCreators = ReturnType<typeof createNodeCreators>;

/** One operation for each entry of the node palette; each adds its node in the middle of the view. */
export function createNodeCreators(canvas: CanvasOps) {
  const { graphId, projectId } = canvas;

  function add(
    type: string,
    data: NodeData,
    { id = randomId(6), position = canvas.getViewCenter(), ...rest }: Partial<CanvasNode> = {},
  ): void {
    const node = { ...rest, id, type, position, data };
    const { width, height } = shownSize(node);
    const corner = { x: position.x - width / 2, y: position.y - height / 2 };
    addInOpenPlace(canvas, { ...node, position: corner });
  }

  /** The user wants to write in it. */
  function addInput(type: string, label: string, size: Partial<CanvasNode>): void {
    const id = randomId(6);
    const data = { label, interactionState: 'ready', threadId: newThreadId(), source: USER };
    add(type, data, { ...size, id });
    canvas.focusInput(id, { isAsked: true });
  }

  function addChatInput(type: string, label: string): void {
    addInput(type, label, { ...INPUT_NODE_SIZE, style: INPUT_NODE_SIZE });
  }

  function addKind(
    { type, name, palette }: (typeof PALETTE_KINDS)[number],
    { position, data }: Partial<CanvasNode> = {},
  ): void {
    const { idPrefix, style, toast } = palette;
    const id = idPrefix ? idPrefix + randomId(6) : randomId(6);
    const place = { id, graphId, projectId, time: new Date().toISOString() };
    add(type, { label: name, ...palette.create(place), ...data }, { id, position, ...(style && { style }) });
    if (toast) showToast(toast.message, toast.durationMs ?? 2000);
  }

  return {
    onAddLocal: () => addChatInput('localChatInput', 'Chat with Local AI...'),
    ...mapBy(
      (id) => `onAdd${MODEL_FAMILIES[id]}` as const,
      ({ family }, id) =>
        () =>
          addChatInput(`${FAMILY_KEYS[id]}Input`, `Chat with ${family}...`),
    ),
    onAddLumora: () => addChatInput('lumoraInput', 'Chat with Lumora...'),
    onAddRoundtable: () => addInput('enhancedLumoraInput', 'Roundtable', { style: { width: TALK_WIDTH } }),
    onAddOrchestratorInput() {
      addInput('orchestratorInput', 'Orchestrator Input', { style: { width: 420, height: 280 } });
      store(STORAGE_KEYS.orchestratorCreated, 'true');
    },

    ...(Object.fromEntries(
      PALETTE_KINDS.map((kind) => [kind.palette.command, () => addKind(kind)]),
    ) as Record<KindCommand, () => void>),
    async onAddContextProfile() {
      // Where the user was looking when they asked for it.
      const position = canvas.getViewCenter();
      const kind = PALETTE_KINDS.find(({ type }) => type === 'contextProfile')!;
      addKind(kind, { position, data: await readContextProfile() });
    },
    addCustomNode(definitionId: string): void {
      const definition = canvas.getCustomNodes().find(({ id }) => id === definitionId);
      add(CUSTOM_NODE_PREFIX + definitionId, { label: definition?.name ?? definitionId });
    },
  };
}
