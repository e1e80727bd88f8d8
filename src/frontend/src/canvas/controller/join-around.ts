import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { findNeighbours, reach } from '../graph/neighbours.js';
import { ATTACHMENT_TYPES, isOpen } from '../history/connected-nodes.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

/**
 * What joins a graph again where nodes are taken out of its middle: all that led to them leads on to what came after them.
 * Without it, the models would no longer be told what was said and attached before.
 */
export function joinAround({ nodes, edges }: Graph, gone: ReadonlySet<string>): CanvasEdge[] {
  const isStaying = ({ source, target }: CanvasEdge) => !gone.has(source) && !gone.has(target);
  const { next: nextStaying } = findNeighbours(edges.filter((edge) => isStaying(edge) && isOpen(edge)));
  const leading = new Set(edges.map(({ source }) => source));
  const attached = new Set(
    nodes.filter(({ id, type = '' }) => ATTACHMENT_TYPES.has(type) && !leading.has(id)).map(({ id }) => id),
  );
  // Models are told of a file also where the edge leads from the message to it.
  const links = edges.map((edge) =>
    attached.has(edge.target) ? { ...edge, source: edge.target, target: edge.source } : edge,
  );
  const { next } = findNeighbours(links.filter(isOpen));

  const joints = links
    .filter(({ source, target }) => !gone.has(source) && gone.has(target))
    .flatMap((first) => findNext(first.target).map((last) => joinLinks(first, last)));
  const linked = new Set(edges.map(nameEnds));
  return [...joints.filter(isOpen), ...joints.filter((joint) => !isOpen(joint))].filter((joint) => {
    const isNeeded = !linked.has(nameEnds(joint)) && !reach([joint.source], nextStaying).has(joint.target);
    linked.add(nameEnds(joint));
    return isNeeded;
  });

  /** The edges that lead from a node that goes to those that stay, over others that go. */
  function findNext(goneId: string): CanvasEdge[] {
    const passed = reach([goneId], next, (id) => gone.has(id));
    return links.filter(({ source, target }) => passed.has(source) && !gone.has(target));
  }
}

function nameEnds({ source, target }: CanvasEdge): string {
  return `${source} ${target}`;
}

function joinLinks(first: CanvasEdge, last: CanvasEdge): CanvasEdge {
  return {
    // What the user has switched off on either side stays so.
    ...(isOpen(first) ? last : first),
    id: `joint_${last.id}_${randomId(4)}`,
    source: first.source,
    target: last.target,
    data: {
      ...last.data,
      answerIndex: first.data?.answerIndex,
      // Each answer that travels on by itself costs money.
      autoForward: Boolean(first.data?.autoForward && last.data?.autoForward),
    },
  };
}
