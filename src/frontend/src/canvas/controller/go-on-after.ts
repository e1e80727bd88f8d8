import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import { findNeighbours, reach } from '../graph/neighbours.js';
import { placeBelow, placeBeside } from '../layout/place-in-talk.js';
import { boxOf, overlap, surround } from '../surface/near-view.js';
import type { CanvasOps } from './canvas-ops.js';

type Known = ReadonlySet<string>;

/**
 * Has a conversation that went on without an answer go on after it, now that the answer and the edges that were cut are back:
 * models are told what the edges lead to. `known` are the nodes from before.
 */
export function followAnswers(canvas: CanvasOps, cut: CanvasEdge[], known: Known): void {
  const { next } = findNeighbours(cut);
  const isAnswer = (id: string) => {
    const type = canvas.getNode(id)?.type ?? '';
    return CHAT_RESPONSE_TYPES.has(type) || TOOL_NODE_TYPES.has(type);
  };
  canvas.setEdges((edges) =>
    edges.map((edge) => {
      const target = canvas.getNode(edge.target);
      const source = [...reach([edge.source], next, isAnswer)].at(-1)!;
      if (!target || known.has(target.id) || source === edge.source) return edge;
      // Another answer to the same message stays beside the first.
      const { turnId } = target.data;
      const isSameTurn = Boolean(turnId) && turnId === canvas.getNode(source)?.data.turnId;
      return isSameTurn || QUESTION_TYPES.has(target.type ?? '') ? { ...edge, source } : edge;
    }),
  );
}

/** Moves what has come since from under nodes that are back in their places, each together with all that follows it. */
export function uncoverNews(canvas: CanvasOps, back: ReadonlySet<string>, known: Known): void {
  const isNew = (id: string) => !known.has(id);
  const listNews = () => canvas.getNodes().filter(({ id }) => isNew(id));
  let news = listNews();
  if (news.length === 0) return;
  for (const node of canvas.getNodes().filter(({ id }) => back.has(id))) {
    const findCovered = () => news.find((other) => overlap(boxOf(other), boxOf(node)));
    for (let covered = findCovered(); covered; covered = findCovered()) {
      moveAway(covered, node);
      news = listNews();
    }
  }

  function moveAway(covered: CanvasNode, node: CanvasNode): void {
    const edges = canvas.getEdges();
    const moved = reach([covered.id], findNeighbours(edges).next, isNew);
    const isMoved = ({ id }: CanvasNode) => moved.has(id);
    const frame = canvas.getNodes().filter(isMoved).map(boxOf).reduce(surround);
    const size = { width: frame.right - frame.left, height: frame.bottom - frame.top };
    const others = { getNodes: () => canvas.getNodes().filter((other) => !isMoved(other)) };
    const before = canvas.getNode(edges.find(({ target }) => target === covered.id)?.source ?? '');
    const { x, y } = before ? placeBelow(others, before, size) : placeBeside(others, node, size);
    canvas.setNodes((nodes) =>
      nodes.map((each) => {
        const { position } = each;
        if (!isMoved(each)) return each;
        return { ...each, position: { x: position.x + x - frame.left, y: position.y + y - frame.top } };
      }),
    );
  }
}
