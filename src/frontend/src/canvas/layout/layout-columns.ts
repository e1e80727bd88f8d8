import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { Point } from '../controller/canvas-ops.js';
import { findNeighbours } from '../graph/neighbours.js';
import { type Box, boxOf } from '../surface/near-view.js';
import { isTalk } from '../surface/questions.js';
import { LAYOUT_MARGIN, layoutOrder } from './grid-layout.js';
import { shownSize } from './node-size.js';
import { TALK_GAP } from './place-in-talk.js';

/** Of the nodes that belong to no conversation: the next one goes beside them. */
const TALLEST_STACK = 1600;
const COMPANION_REACH = 600;
const NOBODY = { id: '', distance: Number.POSITIVE_INFINITY };

/**
 * Puts each conversation in a column, from top to bottom. Where it branches, the other ways stand beside the first, and so
 * does what goes along with a message or comes out of an answer, such as files.
 */
export function layoutColumns(nodes: CanvasNode[], edges: CanvasEdge[]): CanvasNode[] {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const order = layoutOrder(nodes, edges);
  const rank = new Map(order.map((id, index) => [id, index]));
  const joined = edges.filter(({ source, target }) => (rank.get(source) ?? 0) < (rank.get(target) ?? 0));
  const { previous: sourcesOf, next: targetsOf } = findNeighbours(joined);

  const isSaid = (id: string) => isTalk(byId.get(id)!);
  /** The one node below which another stands: what was said before, else what comes first. */
  const findAbove = (id: string) => {
    const sources = sourcesOf.get(id) ?? [];
    return sources.find(isSaid) ?? sources[0];
  };
  const isAside = (id: string) =>
    !isSaid(id) && (targetsOf.get(id) ?? []).every((target) => findAbove(target) !== id);

  const isAlone = (id: string) => !sourcesOf.has(id) && !targetsOf.has(id);
  const companions = findCompanions(nodes, isAlone);
  const places = new Map<string, Point>();

  /** Returns the right edge of all that hangs together with the node. */
  function placeColumn(first: string, { x, y }: Point): number {
    const forks: { id: string; y: number }[] = [];
    let end = x;
    let asideTop = y;
    for (let id: string | undefined = first; id; ) {
      const current: string = id;
      const { width, height } = shownSize(byId.get(current)!);
      places.set(current, { x, y });
      const sources = sourcesOf.get(current) ?? [];
      const targets = targetsOf.get(current) ?? [];
      const beside = [...sources, ...targets, ...(companions.get(current) ?? [])];
      const aside = beside.filter((other) => !places.has(other) && isAside(other));
      const stack = placeStack(aside, { x: x + width + TALK_GAP.beside, y: Math.max(y, asideTop) });
      end = Math.max(end, x + width, stack.right);
      asideTop = Math.max(asideTop, stack.bottom);
      y += height + TALK_GAP.below;
      const [next, ...others] = targets.filter((other) => !places.has(other) && findAbove(other) === current);
      for (const other of others) forks.push({ id: other, y });
      id = next;
    }
    // The lowest fork stands nearest, so that no lines cross.
    for (const fork of forks.reverse()) {
      end = placeColumn(fork.id, { x: end + TALK_GAP.beside, y: fork.y });
    }
    return end;
  }

  function placeStack(ids: string[], { x, y }: Point) {
    let column = x;
    let top = y;
    const end = { right: 0, bottom: 0 };
    for (const id of ids) {
      const { width, height } = shownSize(byId.get(id)!);
      if (top > y && top + height > y + TALLEST_STACK) {
        column = end.right + TALK_GAP.beside;
        top = y;
      }
      places.set(id, { x: column, y: top });
      end.right = Math.max(end.right, column + width);
      top += height + TALK_GAP.below;
      end.bottom = Math.max(end.bottom, top);
    }
    return end;
  }

  let right = LAYOUT_MARGIN;
  for (const id of order) {
    if (places.has(id) || isAlone(id) || isAside(id)) continue;
    right = placeColumn(id, { x: right, y: LAYOUT_MARGIN }) + 2 * TALK_GAP.beside;
  }
  placeStack(
    order.filter((id) => !places.has(id)),
    { x: right, y: LAYOUT_MARGIN },
  );
  return nodes.map((node) => ({ ...node, position: places.get(node.id) ?? node.position }));
}

/** What is joined to nothing, such as a note, stays with the node beside which the user has put it. */
function findCompanions(nodes: CanvasNode[], isAlone: (id: string) => boolean): Map<string, string[]> {
  const others = nodes.filter(({ id }) => !isAlone(id)).map((node) => ({ id: node.id, box: boxOf(node) }));
  const companions = new Map<string, string[]>();
  for (const node of nodes.filter(({ id }) => isAlone(id))) {
    const box = boxOf(node);
    const distances = others.map((other) => ({ id: other.id, distance: distanceOf(box, other.box) }));
    const nearest = distances.reduce((a, b) => (b.distance < a.distance ? b : a), NOBODY);
    if (nearest.distance > COMPANION_REACH) continue;
    companions.set(nearest.id, [...(companions.get(nearest.id) ?? []), node.id]);
  }
  return companions;
}

function distanceOf(a: Box, b: Box): number {
  const apart = (startA: number, endA: number, startB: number, endB: number) =>
    Math.max(startB - endA, 0, startA - endB);
  return Math.hypot(apart(a.left, a.right, b.left, b.right), apart(a.top, a.bottom, b.top, b.bottom));
}
