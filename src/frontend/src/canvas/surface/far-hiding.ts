import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { type Box, boxOf, overlap, surround } from './near-view.js';

/** Smaller graphs gain nothing. */
const LARGE_GRAPH = 100;

/**
 * Takes nodes and edges that are far from the view out of the browser's layout, which otherwise goes through all of
 * them for every frame of a pan. The components stay as they are, with all that has been typed into them.
 */
export function createFarHiding(element: HTMLElement) {
  let last: (Pick<CanvasState, 'nodes' | 'edges' | 'undrawnNodes'> & { near: Box }) | null = null;

  return ({ nodes, edges, undrawnNodes }: CanvasState, near: Box): void => {
    const isSameGraph = last?.nodes === nodes && last.edges === edges && last.undrawnNodes === undrawnNodes;
    if (last && isSameGraph && isAbout(last.near, near)) return;
    last = { nodes, edges, undrawnNodes, near };
    const { farNodes, farEdges } = findFar(nodes, edges, near);
    for (const item of element.querySelectorAll<HTMLElement>('.react-flow__node')) {
      // Whoever writes there may look elsewhere meanwhile.
      const isFar = farNodes.has(item.dataset.id ?? '') && !item.contains(document.activeElement);
      item.toggleAttribute('data-far', isFar);
    }
    for (const item of element.querySelectorAll<SVGElement>('.react-flow__edge')) {
      item.toggleAttribute('data-far', farEdges.has(item.dataset.id ?? ''));
    }
  };
}

/** The keyboard goes to the next message below a long answer before the view does, and cannot enter what is hidden. */
export function bringBack(node: Element): void {
  node.removeAttribute('data-far');
}

function findFar(nodes: CanvasNode[], edges: CanvasEdge[], near: Box) {
  const farNodes = new Set<string>();
  const farEdges = new Set<string>();
  if (nodes.length > LARGE_GRAPH) {
    const boxes = new Map(nodes.map((node) => [node.id, boxOf(node)]));
    for (const node of nodes) {
      if (mayHide(node) && !overlap(boxes.get(node.id)!, near)) farNodes.add(node.id);
    }
    for (const { id, source, target } of edges) {
      const [from, to] = [boxes.get(source), boxes.get(target)];
      if (from && to && !overlap(surround(from, to), near)) farEdges.add(id);
    }
  }
  return { farNodes, farEdges };
}

/** A node has to be measured once, and again while an answer grows in it. */
function mayHide({ measured, data }: CanvasNode): boolean {
  return measured?.height !== undefined && data.streamStatus !== 'streaming';
}

/** Whether the margin around the view still covers what has moved in between. */
function isAbout(before: Box, now: Box): boolean {
  const tolerance = (now.right - now.left) / 10;
  return (['left', 'top', 'right', 'bottom'] as const).every(
    (side) => Math.abs(before[side] - now[side]) < tolerance,
  );
}
