import { useReactFlow } from '@xyflow/react';
import { useEffect, useRef } from 'react';
import type { GraphViewport } from '../../../../shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES } from '../../../../shared/graph/node-families.js';
import { useController } from '../controller/canvas-context.js';
import { type Box, boxOf } from './near-view.js';
import { moveToShow } from './show-new-node.js';

/** When the canvas becomes narrower, as beside the assistant's panel, the user still sees where they were about to write. */
export function useKeepInputInSight(element: HTMLElement): void {
  const { canvas } = useController();
  const flow = useReactFlow();
  const latestFlow = useRef(flow);
  useEffect(() => {
    latestFlow.current = flow;
  });

  useEffect(() => {
    let width = element.clientWidth;

    const watch = new ResizeObserver(() => {
      const widthBefore = width;
      width = element.clientWidth;
      const view = latestFlow.current.getViewport();
      const isCut = (box: Box) => isWithin(box, view, widthBefore) && !isWithin(box, view, width);
      const input = canvas.getNodes().findLast(({ type = '' }) => CHAT_INPUT_TYPES.has(type));
      if (width === 0 || !input || !isCut(boxOf(input))) return;
      const { x } = moveToShow(boxOf(input), view, element);
      void latestFlow.current.setViewport({ ...view, x });
    });
    watch.observe(element);
    return () => watch.disconnect();
  }, [canvas, element]);
}

function isWithin({ left, right }: Box, { x, zoom }: GraphViewport, width: number): boolean {
  return left * zoom + x >= 0 && right * zoom + x <= width;
}
