import type { CanvasNode } from '#shared/graph/graph-records.js';
import { type ChatProvider, NODE_TYPE_PROVIDER, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../canvas/controller/canvas-ops.js';
import { CONTEXT_EDGE } from '../canvas/controller/starting-graph.js';
import { PROVIDER_THEME } from '../canvas/graph/node-themes.js';
import { INPUT_NODE_SIZE } from '../canvas/layout/node-size.js';
import { placeBelow, placeFirst } from '../canvas/layout/place-in-talk.js';
import { withoutHeight } from '../canvas/nodes/kit/prompt/use-reset-height-on-send.js';
import { createChainEdge } from '../canvas/results/chain-edge.js';
import { nextInputId } from '../canvas/streams/next-input.js';
import { STREAM_PROVIDERS } from '../canvas/streams/stream-providers.js';
import { streamTurn } from '../canvas/streams/stream-turn.js';
import { findConversationChains } from '../canvas/transcripts/conversation-chains.js';
import { markOnboardingFlag, ONBOARDING_KEYS } from '../home/onboarding/onboarding-flags.js';
import type { Conversation } from './conversation.js';

const LABEL = 'Your turn...';

type NextInput = { provider: ChatProvider; end: CanvasNode | null; threadId?: string };

/** Gives a conversation the node in which its next message is written, or begins one. Returns the node's id. */
export function addNextInput(canvas: CanvasOps, { provider, end, threadId }: NextInput): string {
  const id = nextInputId(end?.id ?? 'chat');
  const position = end ? placeBelow(canvas, end, INPUT_NODE_SIZE) : placeFirst(canvas, INPUT_NODE_SIZE);
  const data = { label: LABEL, interactionState: 'ready', ...(threadId && { threadId }) };
  canvas.setNodes((nodes) => [
    ...nodes,
    { id, type: inputTypeOf(provider), position, ...INPUT_NODE_SIZE, style: INPUT_NODE_SIZE, data },
  ]);
  const added = end
    ? [createChainEdge(end.id, id, PROVIDER_THEME[provider].accentMuted)]
    : findProfiles(canvas).map((source) => ({
        ...CONTEXT_EDGE,
        id: `edge_${source}_${id}`,
        source,
        target: id,
      }));
  canvas.setEdges((edges) => [...edges, ...added]);
  return id;
}

/** What tells the models about the user in the other conversations of the graph. */
function findProfiles(canvas: CanvasOps): string[] {
  const isProfile = (id: string) => findNodeKind(canvas.getNode(id)?.type ?? '')?.isAboutUser;
  const isAsked = (id: string) => QUESTION_TYPES.has(canvas.getNode(id)?.type ?? '');
  const joined = canvas.getEdges().filter(({ source, target }) => isProfile(source) && isAsked(target));
  return [...new Set(joined.map(({ source }) => source))];
}

/** Begins another conversation with the same model, or gives the one that has been begun. Returns its id. */
export function startConversation(canvas: CanvasOps, { end, openInput }: Conversation): string {
  const provider = ownValue(NODE_TYPE_PROVIDER, (openInput ?? end)?.type ?? '') ?? 'claude';
  const begun = findConversationChains(canvas.getNodes(), canvas.getEdges()).find(
    ({ id, messageCount }) => messageCount === 0 && canvas.getNode(id)?.type === inputTypeOf(provider),
  );
  if (begun) return begun.id;
  return addNextInput(canvas, { provider, end: null });
}

/** Has another model answer the message that is still being written. */
export function changeProvider(canvas: CanvasOps, inputNodeId: string, provider: ChatProvider): void {
  const type = inputTypeOf(provider);
  canvas.setNodes((nodes) =>
    nodes.map((node) =>
      node.id === inputNodeId && node.type !== type
        ? { ...node, type, data: { ...node.data, label: LABEL, model: undefined, error: undefined } }
        : node,
    ),
  );
}

type Message = { inputNodeId: string; message: string; model?: string };

/** Sends a message from its input node. The answer arrives in the graph, where every view of it finds it. */
export async function sendMessage(
  canvas: CanvasOps,
  { inputNodeId, message, model }: Message,
): Promise<void> {
  const provider = ownValue(NODE_TYPE_PROVIDER, canvas.getNode(inputNodeId)?.type ?? '') ?? 'lumora';
  // A retry has only what the node itself remembers.
  if (model) canvas.updateNodeData(inputNodeId, { model });
  // On the canvas the node itself sees to it: the text box that its height was made for is gone.
  canvas.setNodes((nodes) => nodes.map((node) => (node.id === inputNodeId ? withoutHeight(node) : node)));
  await canvas.runTurn(() => streamTurn(canvas, STREAM_PROVIDERS[provider], { inputNodeId, message, model }));
  if (textOf(canvas.getNode(inputNodeId)?.data.interactionState) !== 'sent') return;
  await canvas.saveNow();
  markOnboardingFlag(ONBOARDING_KEYS.FIRST_CONVERSATION);
}

function inputTypeOf(provider: ChatProvider): string {
  return STREAM_PROVIDERS[provider].inputType;
}
