import { useReactFlow } from '@xyflow/react';
import { useEffect, useRef } from 'react';
import type { GraphViewport } from '../../../../shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { type Box, boxOf } from './near-view.js';
import { moveToShow } from './show-new-node.js';

const ROUNDED_CORNER = 8;

/**
 * Whoever writes in a node that is partly outside the window, or below a bar, gets it into sight. It also stays there when
 * the canvas becomes narrower, as beside the assistant's panel.
 */
export function useShowWriting(element: HTMLElement): void {
  const { canvas } = useController();
  const flow = useReactFlow();
  const latestFlow = useRef(flow);
  useEffect(() => {
    latestFlow.current = flow;
  });

  useEffect(() => {
    let field: HTMLElement | null = null;
    let width = element.clientWidth;

    const boxAround = (field: HTMLElement) => {
      const node = canvas.getNode(field.closest<HTMLElement>('.react-flow__node')?.dataset.id ?? '');
      return node && boxOf(node);
    };

    function onInput({ target }: Event): void {
      if (!(target instanceof HTMLElement) || isInSight(target)) return;
      const box = boxAround(target);
      if (!box) return;
      const view = moveToShow(box, latestFlow.current.getViewport(), element);
      // Of a node that is too large, the user has chosen what to see.
      const isWhole = isWithin(box, view, element.clientWidth) && isAbove(box, view, element.clientHeight);
      if (isWhole) void latestFlow.current.setViewport(view);
    }

    function onFocus({ target }: Event): void {
      field = target instanceof HTMLElement ? target : null;
    }

    const watch = new ResizeObserver(() => {
      const widthBefore = width;
      width = element.clientWidth;
      const box = field && boxAround(field);
      if (!box || width === 0) return;
      const view = latestFlow.current.getViewport();
      const isCut = isWithin(box, view, widthBefore) && !isWithin(box, view, width);
      if (isCut) void latestFlow.current.setViewport({ ...view, x: moveToShow(box, view, element).x });
    });

    watch.observe(element);
    element.addEventListener('input', onInput);
    element.addEventListener('focusin', onFocus);
    return () => {
      watch.disconnect();
      element.removeEventListener('input', onInput);
      element.removeEventListener('focusin', onFocus);
    };
  }, [canvas, element]);
}

function isWithin({ right }: Box, { x, zoom }: GraphViewport, width: number): boolean {
  return right * zoom + x < width;
}

function isAbove({ bottom }: Box, { y, zoom }: GraphViewport, height: number): boolean {
  return bottom * zoom + y < height;
}

function isInSight(field: HTMLElement): boolean {
  const { left, top, right, bottom } = field.getBoundingClientRect();
  return [left + ROUNDED_CORNER, right - ROUNDED_CORNER].every((x) =>
    [top + ROUNDED_CORNER, bottom - ROUNDED_CORNER].every((y) => document.elementFromPoint(x, y) === field),
  );
}
