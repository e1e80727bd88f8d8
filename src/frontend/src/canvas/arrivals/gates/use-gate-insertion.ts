import { useEffect } from 'react';
import { useCanvasState, useController } from '../../controller/canvas-context.js';
import { dropGate, findDraggedGate, findEdgeBelow } from './insert-gate.js';
import './gates.css';

/** A loose context gate that is dropped on a connection becomes part of it. */
export function useGateInsertion(): void {
  const { canvas, store } = useController();
  const edgeId = useCanvasState((state) => {
    const gate = findDraggedGate(state);
    return gate && findEdgeBelow(state, gate)?.id;
  });

  useEffect(() => {
    if (!edgeId) return;
    const edge = document.querySelector(`.react-flow__edge[data-id="${CSS.escape(edgeId)}"]`);
    edge?.classList.add('gate-target');
    return () => edge?.classList.remove('gate-target');
  }, [edgeId]);

  useEffect(
    () =>
      store.subscribe((state, previous) => {
        if (state.nodes === previous.nodes) return;
        const dragged = findDraggedGate(previous);
        if (!dragged || findDraggedGate(state)) return;
        const gate = canvas.getNode(dragged.id);
        if (gate) dropGate(canvas, gate);
      }),
    [canvas, store],
  );
}
