import { useReactFlow } from '@xyflow/react';
import { useEffect, useRef } from 'react';
import { useController } from '../controller/canvas-context.js';
import { boxOf } from './near-view.js';
import { moveToShow } from './show-new-node.js';

const ROUNDED_CORNER = 8;

/** Whoever writes in a node that is partly outside the window, or below a bar, gets it into sight. */
export function useShowWriting(element: HTMLElement): void {
  const { canvas } = useController();
  const flow = useReactFlow();
  const latestFlow = useRef(flow);
  useEffect(() => {
    latestFlow.current = flow;
  });

  useEffect(() => {
    function onInput({ target }: Event): void {
      if (!(target instanceof HTMLElement) || isInSight(target)) return;
      const node = canvas.getNode(target.closest<HTMLElement>('.react-flow__node')?.dataset.id ?? '');
      if (!node) return;
      const box = boxOf(node);
      const view = moveToShow(box, latestFlow.current.getViewport(), element);
      const isWhole =
        box.right * view.zoom + view.x < element.clientWidth &&
        box.bottom * view.zoom + view.y < element.clientHeight;
      // Of a node that is too large, the user has chosen what to see.
      if (isWhole) void latestFlow.current.setViewport(view);
    }
    element.addEventListener('input', onInput);
    return () => element.removeEventListener('input', onInput);
  }, [canvas, element]);
}

function isInSight(field: HTMLElement): boolean {
  const { left, top, right, bottom } = field.getBoundingClientRect();
  return [left + ROUNDED_CORNER, right - ROUNDED_CORNER].every((x) =>
    [top + ROUNDED_CORNER, bottom - ROUNDED_CORNER].every((y) => document.elementFromPoint(x, y) === field),
  );
}
