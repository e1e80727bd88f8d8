import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { watchPanel } from '#lib/ui/room-for-panel.js';
import { useLatest } from '#lib/ui/use-latest.js';
import { useController } from '../controller/canvas-context.js';
import { nodeIdAround } from './node-id-around.js';
import { fitToRoom, readFreeRoom } from './start-viewport.js';

/** When there is less or more room for the canvas, the user still sees where they are at work. */
export function useKeepInputInSight(element: HTMLElement): void {
  const { canvas, store } = useController();
  const flow = useReactFlow();
  const latestFlow = useLatest(flow);

  useEffect(() => {
    let usedId: string | undefined;
    let room = readFreeRoom(element);

    function noteUse({ target }: FocusEvent): void {
      usedId = nodeIdAround(target as Element);
    }

    function adapt(): void {
      const before = room;
      room = readFreeRoom(element);
      if (room.clientWidth === 0 || before.clientWidth === 0) return;
      if (room.clientWidth === before.clientWidth && room.clientHeight === before.clientHeight) return;
      const view = fitToRoom(store.getState(), canvas.getViewport(), { before, element, usedId });
      void latestFlow.current.setViewport(view);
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
  }, [canvas, store, element]);
}
