import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
import { useController } from '../controller/canvas-context.js';
import { type Box, boxOf } from './near-view.js';
import { moveToShow } from './show-new-node.js';

/**
 * When the width of the canvas changes, as beside the assistant's panel, its middle stays in the middle. The user still sees
 * the node that they have used last or else the one in which they are about to write.
 */
export function useKeepInputInSight(element: HTMLElement): void {
  const { canvas } = useController();
  const flow = useReactFlow();
  const latestFlow = useLatest(flow);

  useEffect(() => {
    let usedId: string | undefined;
    let width = element.clientWidth;

    function noteUse({ target }: FocusEvent): void {
      usedId = (target as Element).closest<HTMLElement>('.react-flow__node')?.dataset.id;
    }

    const watch = new ResizeObserver(() => {
      const widthBefore = width;
      width = element.clientWidth;
      if (width === 0 || widthBefore === 0 || width === widthBefore) return;
      const before = latestFlow.current.getViewport();
      const view = { ...before, x: before.x + (width - widthBefore) / 2 };
      const nodes = canvas.getNodes();
      const used = nodes.find(({ id }) => id === usedId);
      const input = nodes.findLast(({ type = '' }) => CHAT_INPUT_TYPES.has(type));
      const wasWhole = ({ left, right }: Box) =>
        left * before.zoom + before.x >= 0 && right * before.zoom + before.x <= widthBefore;
      const seen = [used, input].flatMap((node) => (node ? boxOf(node) : [])).find(wasWhole);
      const x = seen ? moveToShow(seen, view, element).x : view.x;
      void latestFlow.current.setViewport({ ...view, x });
    });

    watch.observe(element);
    element.addEventListener('focusin', noteUse);
    return () => {
      watch.disconnect();
      element.removeEventListener('focusin', noteUse);
    };
  }, [canvas, element]);
}
