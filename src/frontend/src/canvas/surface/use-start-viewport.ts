import { useReactFlow } from '@xyflow/react';
import { useEffect, useLayoutEffect, useState } from 'react';
import type { GraphViewport } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import type { CanvasState } from '../controller/canvas-state.js';
import { isSameView, type Room } from './near-view.js';
import { findEndsOfTalk, findStart, fitToRoom, readFreeRoom, showsEndOfTalk } from './start-viewport.js';

/** Nodes that have never been on a screen get their sizes, and so their places, only now. */
const SETTLING_MS = 1500;

/** To these the user comes back within one visit, and finds them as they have left them. */
const leftViews = new Map<string, LeftView>();

type LeftView = {
  viewport: GraphViewport | null;
  room: Room;
  /** As the graph had it when the user came. Where they have not moved it, a graph that is loaded anew has it again. */
  found: GraphViewport | null;
};

/** Where the view begins: where the user has left it, if a conversation can be read there, else where that goes on. */
export function useStartViewport(element: HTMLElement): GraphViewport | undefined {
  const { canvas, store } = useController();
  const flow = useReactFlow();
  const [found] = useState(() => store.getState().viewport);
  const [kept] = useState(() => findKept(store.getState(), canvas.graphId, element));
  const [start] = useState(() => kept ?? findStart(store.getState(), element));

  // Once the canvas is gone from the page, it has no width.
  useLayoutEffect(() => {
    // In place of one that showed nothing. A graph without any gets its view with the first move.
    if (found && start) store.setState({ viewport: start });
    return () => {
      const { viewport } = store.getState();
      leftViews.set(canvas.graphId, { viewport, room: readFreeRoom(element), found });
    };
  }, [canvas, store, found, start, element]);

  useEffect(() => {
    if (kept || !start) return;
    let shown = start;
    const stop = store.subscribe((state, before) => {
      if (state.nodes === before.nodes || canvas.isFollowing()) return;
      // The user has moved on.
      if (!isSameView(canvas.getViewport(), shown)) return stop();
      const next = findStart(state, element) ?? shown;
      if (isSameView(next, shown)) return;
      shown = next;
      // As with the first view, there is nothing to save.
      store.setState({ viewport: null });
      void flow.setViewport(next);
    });
    const timer = setTimeout(stop, SETTLING_MS);
    window.addEventListener('pointerdown', stop, true);
    window.addEventListener('keydown', stop, true);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('pointerdown', stop, true);
      window.removeEventListener('keydown', stop, true);
      stop();
    };
  }, [canvas, store, flow, kept, start, element]);

  return start;
}

function findKept(state: CanvasState, graphId: string, element: HTMLElement): GraphViewport | undefined {
  const { viewport } = state;
  if (!viewport) return undefined;
  const room = readFreeRoom(element);
  const left = leftViews.get(graphId);
  if (!left) {
    const isUseful = showsEndOfTalk(findEndsOfTalk(state), viewport, element);
    return isUseful ? fitToRoom(state, viewport, { before: room, element }) : undefined;
  }
  const isUnmoved = [left.viewport, left.found].some((known) => known && isSameView(known, viewport));
  // Whatever has moved the view since then knew how much room there is now.
  if (!left.viewport || !isUnmoved) return viewport;
  if (isSameRoom(left.room, room)) return left.viewport;
  return fitToRoom(state, left.viewport, { before: left.room, element });
}

function isSameRoom(a: Room, b: Room): boolean {
  return a.clientWidth === b.clientWidth && a.clientHeight === b.clientHeight;
}
