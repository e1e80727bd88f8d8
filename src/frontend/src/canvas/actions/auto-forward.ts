import type { CanvasEdge, CanvasNode } from '../../../../shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES } from '../../../../shared/graph/node-families.js';
import { ownValue } from '../../../../shared/records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import type { CanvasStore } from '../controller/canvas-state.js';
import type { ChatActions } from './chat-actions.js';
import { composeForwardText } from './forward-text.js';
import { SUBMITTERS_BY_NODE_TYPE } from './submitters.js';

const SETTLE_MS = 500;
/** Edges that lead in a circle would otherwise send for ever. */
const SAME_TARGET_MS = 10_000;

type Options = { store: CanvasStore; canvas: CanvasOps; actions: ChatActions };

/** Sends finished answers on to the input nodes that a forward edge leads to. */
export function startAutoForward({ store, canvas, actions }: Options) {
  const handled = new Set<string>();
  const lastSent = new Map<string, number>();
  let isQuiet = false;

  store.subscribe((state, previous) => {
    if (state.nodes === previous.nodes && state.edges === previous.edges) return;
    const answers = takeNewAnswers();
    if (isQuiet) return;
    for (const { answer, upstream, inputId } of answers) {
      const text = composeForwardText(answer, upstream);
      if (text) for (const targetId of forwardTargets(state.edges, inputId)) send(text, targetId);
    }
  });

  /** The newest finished answer of each input node that has a forward edge; all older ones count as handled. */
  function takeNewAnswers(): ForwardableAnswer[] {
    const { nodes, edges } = store.getState();
    if (!edges.some(isForward)) return [];
    const finished = nodes.filter(
      ({ id, type, data }) =>
        CHAT_RESPONSE_TYPES.has(type ?? '') && data.streamStatus === 'complete' && !handled.has(id),
    );
    if (finished.length === 0) return [];
    const walkUp = createUpstreamWalk(nodes, edges);
    const newest = new Map<string, ForwardableAnswer>();
    for (const answer of finished) {
      const upstream = walkUp(answer.id);
      const input = upstream.at(-1);
      if (!input || !isInput(input) || forwardTargets(edges, input.id).length === 0) continue;
      handled.add(answer.id);
      newest.set(input.id, { answer, upstream, inputId: input.id });
    }
    return [...newest.values()];
  }

  function send(text: string, targetId: string): void {
    const submitter = ownValue(SUBMITTERS_BY_NODE_TYPE, canvas.getNode(targetId)?.type ?? '');
    if (!submitter) return;
    if (Date.now() - (lastSent.get(targetId) ?? 0) < SAME_TARGET_MS) {
      console.warn('[AutoForward] Cycle detected — skipping', targetId);
      return;
    }
    lastSent.set(targetId, Date.now());
    void canvas.runTurn(async () => {
      await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
      try {
        actions[submitter](text, targetId);
      } catch (error) {
        console.error('[AutoForward] Failed to submit to', targetId, error);
      }
    });
  }

  return {
    /** For graphs that come from outside: their answers have been sent on already, and paid for. */
    withoutForwarding(change: () => void): void {
      isQuiet = true;
      change();
      isQuiet = false;
    },
  };
}

type ForwardableAnswer = { answer: CanvasNode; upstream: CanvasNode[]; inputId: string };

function isForward({ data }: CanvasEdge): boolean {
  return data?.autoForward === true;
}

function isInput({ type }: CanvasNode): boolean {
  return Object.hasOwn(SUBMITTERS_BY_NODE_TYPE, type ?? '');
}

function forwardTargets(edges: CanvasEdge[], inputId: string): string[] {
  return edges.filter((edge) => edge.source === inputId && isForward(edge)).map(({ target }) => target);
}

/** Follows the first edge into each node, up to the input node that began the turn. */
function createUpstreamWalk(nodes: CanvasNode[], edges: CanvasEdge[]) {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const sources = new Map<string, string>();
  for (const { source, target } of edges) if (!sources.has(target)) sources.set(target, source);

  return (answerId: string): CanvasNode[] => {
    const met = new Set([answerId]);
    const upstream: CanvasNode[] = [];
    let node = byId.get(sources.get(answerId) ?? '');
    while (node && !met.has(node.id)) {
      met.add(node.id);
      upstream.push(node);
      if (isInput(node)) break;
      node = byId.get(sources.get(node.id) ?? '');
    }
    return upstream;
  };
}
