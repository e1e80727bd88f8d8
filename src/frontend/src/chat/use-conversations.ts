import { useMemo, useState } from 'react';
import { openFlowsSubView, useNavigation } from '#lib/window/navigation.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { useCanvas } from '../canvas/controller/canvas-context.js';
import type { CanvasOps } from '../canvas/controller/canvas-ops.js';
import { readTextBox } from '../canvas/graph/kept-drafts.js';
import { useAskedNode } from '../canvas/surface/use-asked-node.js';
import { findConversationChains, isConversation } from '../canvas/transcripts/conversation-chains.js';
import { readConversation } from './conversation.js';
import { groupBeginnings } from './group-beginnings.js';
import { groupFiles } from './group-files.js';
import { useGraph } from './use-graph.js';

/** Of an imported conversation, or one whose first question was deleted, there may be only the answers. */
const BEGINNINGS = new Set([...QUESTION_TYPES, ...CHAT_RESPONSE_TYPES]);

type Choice = { conversationId?: string; branchId?: string };

/** What was read last in each graph, for when the user comes back from the canvas. */
const lastChoices = new Map<string, Choice>();

/** Has the chat show the branch on which a message stands, when it is opened next. */
export function beginChatAt(canvas: CanvasOps, nodeId: string): void {
  lastChoices.set(canvas.graphId, findPlace(canvas, nodeId));
}

function findPlace(canvas: CanvasOps, nodeId: string): Choice {
  const chains = findConversationChains(canvas.getNodes(), canvas.getEdges(), BEGINNINGS);
  const chain = chains.find(({ nodeIds }) => nodeIds.includes(nodeId));
  return { conversationId: chain?.id, branchId: nodeId };
}

/** The conversations of the open graph, and the one that is shown: the newest until the user chooses another. */
export function useConversations() {
  const canvas = useCanvas();
  const { graphId } = canvas;
  const graph = useGraph();
  const { nodes, edges } = graph;
  const [choice, setChoice] = useState(() => lastChoices.get(graphId) ?? {});
  const { conversationId = '', branchId } = choice;
  const [asked, setAsked] = useState<{ id: string }>();
  useAskedNode((node) => {
    const isWith = ([, files]: [string, { id: string }[]]) => files.some(({ id }) => id === node.id);
    const id = isConversation(node)
      ? node.id
      : [...groupFiles({ nodes: canvas.getNodes(), edges: canvas.getEdges() })].find(isWith)?.[0];
    if (id) {
      choose(findPlace(canvas, id), { id });
      return;
    }
    // Notes and decisions stand on the canvas alone.
    openFlowsSubView('flows');
    useNavigation.setState({ initialNodeIds: [node.id] });
  });

  const chains = useMemo(() => findConversationChains(nodes, edges, BEGINNINGS), [nodes, edges]);
  // One that has just begun is not in the list yet.
  const isNew = !nodes.some(({ id }) => id === conversationId) && Boolean(canvas.getNode(conversationId));
  const chain = chains.find(({ id }) => id === conversationId) ?? (isNew ? undefined : chains[0]);
  // It stays on the screen when another one becomes the newest.
  if (chain && chain.id !== conversationId) choose({ conversationId: chain.id });

  const nodeIds = chain?.nodeIds;
  const conversation = useMemo(
    () =>
      readConversation({
        nodes,
        edges,
        nodeIds: nodeIds ?? [],
        branchId,
        hasText: (node) => readTextBox(graphId, node) !== '',
      }),
    [nodes, edges, nodeIds, branchId, graphId],
  );

  const { listed, beginning } = useMemo(
    () => groupBeginnings(chains, nodes, chain?.id),
    [chains, nodes, chain?.id],
  );

  function choose(next: Choice, message?: { id: string }): void {
    lastChoices.set(graphId, next);
    setChoice(next);
    setAsked(message);
  }

  return {
    graph,
    chains: listed,
    chain,
    /** The other ways in which this conversation has begun. */
    beginning,
    /** With the nodes of all these ways. */
    listNodeIds() {
      const ways = beginning?.ways ?? [chain?.id];
      return chains.filter(({ id }) => ways.includes(id)).flatMap((way) => way.nodeIds);
    },
    conversation,
    /** The message that a link has led to. */
    asked,
    openConversation: (id: string) => choose({ conversationId: id }),
    followBranch: (nodeId: string) => choose({ conversationId, branchId: nodeId }),
  };
}
