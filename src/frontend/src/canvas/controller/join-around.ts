import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { findNeighbours, reach } from '../graph/neighbours.js';
import { isConversation } from '../transcripts/conversation-chains.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

/**
 * What joins a conversation again where messages are taken out of its middle. Without it, the models would no longer be told
 * what was said before.
 */
export function joinAround({ nodes, edges }: Graph, gone: ReadonlySet<string>): CanvasEdge[] {
  const messages = new Set(nodes.filter(isConversation).map(({ id }) => id));
  const isLink = ({ source, target }: CanvasEdge) => messages.has(source) && messages.has(target);
  const links = edges.filter(isLink);
  const { next } = findNeighbours(links);
  const linked = new Set(links.map(({ source, target }) => `${source} ${target}`));

  return links
    .filter(({ source, target }) => !gone.has(source) && gone.has(target))
    .flatMap((first) =>
      findNext(first.target).flatMap((last): CanvasEdge[] => {
        const pair = `${first.source} ${last.target}`;
        if (linked.has(pair) || first.source === last.target) return [];
        linked.add(pair);
        return [{ ...last, id: `joint_${last.id}_${randomId(4)}`, source: first.source }];
      }),
    );

  /** The edges that lead from a node that goes to those that stay, over others that go. */
  function findNext(goneId: string): CanvasEdge[] {
    const passed = reach([goneId], next, (id) => gone.has(id));
    return links.filter(({ source, target }) => passed.has(source) && !gone.has(target));
  }
}
