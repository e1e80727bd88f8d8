import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { readFreeWidth } from '#lib/ui/room-for-panel.js';
import { useLatest } from '#lib/ui/use-latest.js';
import type { GraphViewport } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { moveToShow, moveToWrite } from './move-to-show.js';
import { type Box, boxOf } from './near-view.js';
import { nodeIdAround } from './node-id-around.js';
import { READABLE_ZOOM } from './view-frame.js';

const ROUNDED_CORNER = 8;

/**
 * Whoever writes in a node that is too small to read, partly outside the window, or below a bar or panel, gets it into
 * sight.
 */
export function useShowWriting(element: HTMLElement): void {
  const { canvas } = useController();
  const flow = useReactFlow();
  const latestFlow = useLatest(flow);

  useEffect(() => {
    function onInput({ target }: Event): void {
      if (!(target instanceof HTMLElement)) return;
      const node = canvas.getNode(nodeIdAround(target) ?? '');
      if (!node) return;
      const before = latestFlow.current.getViewport();
      const box = boxOf(node);
      // Below the field is the button that sends what is written.
      const isEndHidden = moveToShow(box, before, element).y < before.y;
      if (before.zoom >= READABLE_ZOOM && isInSight(target) && !isEndHidden) return;
      const view = moveToWrite(box, before, element);
      // Of a node that is too large, the user has chosen what to see.
      if (isWhole(box, view, element)) void latestFlow.current.setViewport(view);
    }

    element.addEventListener('input', onInput);
    return () => element.removeEventListener('input', onInput);
  }, [canvas, element]);
}

function isWhole(
  { right, bottom }: Box,
  { x, y, zoom }: GraphViewport,
  { clientWidth, clientHeight }: HTMLElement,
): boolean {
  return right * zoom + x < readFreeWidth(clientWidth) && bottom * zoom + y < clientHeight;
}

function isInSight(field: HTMLElement): boolean {
  const { left, top, right, bottom } = field.getBoundingClientRect();
  return [left + ROUNDED_CORNER, right - ROUNDED_CORNER].every((x) =>
    [top + ROUNDED_CORNER, bottom - ROUNDED_CORNER].every((y) => document.elementFromPoint(x, y) === field),
  );
}
