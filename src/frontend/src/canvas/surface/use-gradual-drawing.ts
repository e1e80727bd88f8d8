import { useOnViewportChange } from '@xyflow/react';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { createFarHiding } from './far-hiding.js';
import { boxOf, nearView, overlap } from './near-view.js';
import { useRoom } from './use-room.js';

/** Below this zoom nobody can read a node. */
const LEGIBLE_ZOOM = 0.3;
const OUTLINES_PER_FRAME = 25;
const DETAILED_PER_FRAME = 4;
/** A frame that takes longer is seen by a user who pans. */
const LATE_MS = 34;

/**
 * Keeps large graphs quick: it draws them step by step, outlines first, from where the user looks, then in full what
 * they come near, and spares the browser what is far away.
 */
export function useGradualDrawing(element: HTMLElement, startViewport: GraphViewport | undefined): void {
  const { store } = useController();
  const viewport = useRef(startViewport);
  const room = useRoom(element);
  /** How many nodes a frame may draw while the user pans. */
  const pace = useRef(Math.ceil(OUTLINES_PER_FRAME / 2));
  const isMoving = useRef(false);
  const frame = useRef(0);
  const [hideFar] = useState(() => createFarHiding(element));

  const drawNext = useCallback(() => {
    frame.current = 0;
    const state = store.getState();
    if (!viewport.current) return;
    const near = nearView(viewport.current, room.current);
    hideFar(state, near);

    const { nodes, undrawnNodes, outlinedNodes } = state;
    if (outlinedNodes.size === 0) return;
    const isNear = (node: CanvasNode) => overlap(boxOf(node), near);
    const undrawn = nodes.filter(({ id }) => undrawnNodes.has(id));
    const outlined = nodes.filter(({ id }) => outlinedNodes.has(id) && !undrawnNodes.has(id));
    const isLegible = viewport.current.zoom >= LEGIBLE_ZOOM;
    const detailed = isMoving.current ? 1 : DETAILED_PER_FRAME;
    const toDetail = isLegible ? outlined.filter(isNear).slice(0, detailed) : [];
    // What is far away can wait until the view stands still.
    const toDraw = isMoving.current
      ? undrawn.filter(isNear).slice(0, pace.current)
      : [...undrawn.filter(isNear), ...undrawn].slice(0, OUTLINES_PER_FRAME);
    if (toDetail.length === 0 && toDraw.length === 0) return;
    const begunAt = performance.now();
    store.setState({
      undrawnNodes: without(undrawnNodes, toDraw),
      outlinedNodes: without(outlinedNodes, toDetail),
    });
    requestAnimationFrame(() => {
      const isLate = performance.now() - begunAt > LATE_MS;
      pace.current = isLate ? Math.ceil(pace.current / 2) : Math.min(pace.current + 1, OUTLINES_PER_FRAME);
    });
  }, [room, store, hideFar]);

  const schedule = useCallback(() => {
    frame.current ||= requestAnimationFrame(drawNext);
  }, [drawNext]);

  const follow = useCallback(
    (changed: GraphViewport) => {
      viewport.current = changed;
      schedule();
    },
    [schedule],
  );
  useOnViewportChange({
    onStart: useCallback(() => {
      isMoving.current = true;
    }, []),
    onChange: follow,
    onEnd: useCallback(
      (changed: GraphViewport) => {
        isMoving.current = false;
        follow(changed);
      },
      [follow],
    ),
  });
  // Before the first paint, so that the graph does not open empty.
  useLayoutEffect(drawNext, [drawNext]);
  useEffect(() => {
    const stop = store.subscribe(schedule);
    schedule();
    return () => {
      stop();
      cancelAnimationFrame(frame.current);
    };
  }, [store, schedule]);
}

function without(ids: ReadonlySet<string>, nodes: CanvasNode[]): ReadonlySet<string> {
  if (nodes.length === 0) return ids;
  const rest = new Set(ids);
  for (const { id } of nodes) rest.delete(id);
  return rest;
}
