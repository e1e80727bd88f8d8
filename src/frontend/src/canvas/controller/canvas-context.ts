import { createContext, use } from 'react';
import { useStore } from 'zustand';
import type { CanvasOps } from './canvas-ops.js';
import type { CanvasState } from './canvas-state.js';
import type { GraphController } from './graph-controller.js';

const CanvasContext = createContext<GraphController | null>(null);

export const CanvasProvider = CanvasContext.Provider;

/** For event handlers: reads and changes the open graph without ever drawing the component again. */
export function useCanvas(): CanvasOps {
  return useController().canvas;
}

/**
 * Draws the component again whenever the selected value changes. Select little: who selects the node list draws with
 * every word of a streaming answer.
 */
export function useCanvasState<Value>(select: (state: CanvasState) => Value): Value {
  return useStore(useController().store, select);
}

/** For the canvas itself, which also shows, saves and moves the graph. */
export function useController(): GraphController {
  const controller = use(CanvasContext);
  if (!controller) throw new Error('useCanvas must be used within a CanvasProvider');
  return controller;
}
