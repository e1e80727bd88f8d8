import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { readFreeWidth, watchPanel } from '#lib/ui/room-for-panel.js';
import { useLatest } from '#lib/ui/use-latest.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
import { useController } from '../controller/canvas-context.js';
import { type Box, boxOf } from './near-view.js';
import { moveToWrite } from './show-new-node.js';

/**
 * When there is less or more room for the canvas, as beside the assistant's panel, its middle stays in the middle. The user
 * still sees the node that they have used last or else the one in which they are about to write.
 */
export function useKeepInputInSight(element: HTMLElement): void {
  const { canvas } = useController();
  const flow = useReactFlow();
  const latestFlow = useLatest(flow);

  useEffect(() => {
    let usedId: string | undefined;
    let room = readRoom();

    function readRoom() {
      return { width: readFreeWidth(element.clientWidth), height: element.clientHeight };
    }

    function noteUse({ target }: FocusEvent): void {
      usedId = (target as Element).closest<HTMLElement>('.react-flow__node')?.dataset.id;
    }

    function adapt(): void {
      const before = room;
      room = readRoom();
      if (room.width === 0 || before.width === 0) return;
      if (room.width === before.width && room.height === before.height) return;
      const view = latestFlow.current.getViewport();
      const nodes = canvas.getNodes();
      const used = nodes.find(({ id }) => id === usedId);
      const input = nodes.findLast(({ type = '' }) => CHAT_INPUT_TYPES.has(type));
      const wasWhole = ({ left, top, right, bottom }: Box) =>
        left * view.zoom + view.x >= 0 &&
        right * view.zoom + view.x <= before.width &&
        top * view.zoom + view.y >= 0 &&
        bottom * view.zoom + view.y <= before.height;
      const seen = [used, input].flatMap((node) => (node ? boxOf(node) : [])).find(wasWhole);
      const centre = { ...view, x: view.x + (room.width - before.width) / 2 };
      void latestFlow.current.setViewport(seen ? moveToWrite(seen, centre, element) : centre);
    }

    const watch = new ResizeObserver(adapt);
    watch.observe(element);
    const unwatchPanel = watchPanel(adapt);
    element.addEventListener('focusin', noteUse);
    return () => {
      watch.disconnect();
      unwatchPanel();
      element.removeEventListener('focusin', noteUse);
    };
  }, [canvas, element]);
}
