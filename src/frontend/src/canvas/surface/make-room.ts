import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { GraphController } from '../controller/graph-controller.js';
import { findMoves, moveDown } from '../layout/keep-below.js';
import { ROOM_OF_BARS } from './view-frame.js';

/** So many nodes move within one frame. */
const MANY_MOVES = 60;
/** In heights of the window, above and below it. */
const NEAR = 2;
const QUIET_MS = 250;

/**
 * Makes room around nodes that have changed their size. In a long conversation only what the user may see in the next
 * moment moves at once, and the rest as soon as they pause.
 */
export function createRoomMaker({ canvas, store }: Pick<GraphController, 'canvas' | 'store'>) {
  const due = new Map<string, number>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function makeRoom(before: CanvasNode[], nodes: CanvasNode[]): CanvasNode[] {
    const { y, zoom } = canvas.getViewport();
    const sightTop = (ROOM_OF_BARS - y) / zoom;
    const moves = findMoves(before, nodes, store.getState().edges, { due, sightTop });
    if (moves.size <= MANY_MOVES && due.size === 0) return moveDown(nodes, moves);
    for (const [id, move] of moves) due.set(id, (due.get(id) ?? 0) + move);
    clearTimeout(timer);
    timer = setTimeout(settle, QUIET_MS);

    const height = window.innerHeight;
    const [top, bottom] = [(-NEAR * height - y) / zoom, ((1 + NEAR) * height - y) / zoom];
    const now = new Map<string, number>();
    for (const { id, position } of nodes) {
      const move = due.get(id);
      if (move === undefined || position.y + move > bottom || position.y + move < top) continue;
      now.set(id, move);
      due.delete(id);
    }
    return moveDown(nodes, now);
  }

  /** Makes all moves that are due. */
  function settle(): void {
    clearTimeout(timer);
    const moves = new Map(due);
    due.clear();
    if (moves.size > 0) store.setState(({ nodes }) => ({ nodes: moveDown(nodes, moves) }));
  }

  return { makeRoom, settle };
}
