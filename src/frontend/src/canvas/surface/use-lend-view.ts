import { useReactFlow, useUpdateNodeInternals } from '@xyflow/react';
import { useEffect } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { useController } from '../controller/canvas-context.js';
import type { Point } from '../controller/canvas-ops.js';
import { ASKED_FOR } from '../controller/canvas-view.js';
import { centreOn, MOVE } from './centre-on.js';
import { bringBack } from './far-hiding.js';
import { nodeIdAround } from './node-id-around.js';
import { findViewOf, findViewOfNew, findViewOfNext } from './show-new-node.js';
import { findOverview, findShownMessage } from './start-viewport.js';

/** Some seconds, on a computer that is busy with other things. */
const MOST_LOOKS = 50;

/** Lends the widget to the controller for as long as the canvas is on the screen. */
export function useLendView(element: HTMLElement): void {
  const { canvas, store, lendView } = useController();
  const flow = useReactFlow();
  const remeasure = useUpdateNodeInternals();
  const latest = useLatest({ flow, remeasure });

  useEffect(() => {
    let newestId = '';

    async function showNew(nodeId: string, isAsked: boolean): Promise<void> {
      newestId = nodeId;
      // Its size counts, and so does what has happened by then. What lies far away may never be drawn.
      let looks = 0;
      do {
        await canvas.settle();
        if (newestId !== nodeId) return;
      } while (++looks < MOST_LOOKS && isUndrawn(nodeId));
      const node = canvas.getNode(nodeId);
      if (!node) return;
      const { flow } = latest.current;
      const viewport = flow.getViewport();
      const view = isAsked
        ? findViewOf(node, viewport, element)
        : findViewOfNew(canvas, node, { viewport, element });
      if (view) void flow.setViewport(view, MOVE);
    }

    async function focusInput(nodeId: string, isAsked: boolean): Promise<void> {
      const pressed = document.activeElement;
      // Nothing takes the keyboard before it has been drawn, or below the screen that covers a project as it opens.
      do await canvas.settle();
      while (element.isConnected && (element.closest('[inert]') || isUndrawn(nodeId)));
      const isStillThere = isAsked && document.activeElement === pressed;
      if (!isStillThere && isKeyboardInUse()) return;
      const node = element.querySelector(`.react-flow__node[data-id="${CSS.escape(nodeId)}"]`);
      if (!node) return;
      bringBack(node);
      const field = node.querySelector('textarea');
      field?.focus({ preventScroll: true });
      // A draft goes on where it ends.
      field?.setSelectionRange(field.value.length, field.value.length);
      // Whoever has asked for the message is led there anyway, and an answer may still be on its way into sight.
      if (!isAsked) setTimeout(showNext, MOVE.duration, nodeId);
    }

    function showNext(nodeId: string): void {
      const { flow } = latest.current;
      const message = canvas.getNode(nodeId);
      if (!element.isConnected || !message || nodeIdAround(document.activeElement) !== nodeId) return;
      const view = findViewOfNext(canvas, message, { viewport: flow.getViewport(), element });
      if (view) void flow.setViewport(view, MOVE);
    }

    const isUndrawn = (nodeId: string) => canvas.getNode(nodeId) && !canvas.measure(nodeId);

    const takeBack = lendView({
      focusInput: (nodeId, { isAsked } = { isAsked: false }) => void focusInput(nodeId, isAsked),
      remeasure: (nodeId) => latest.current.remeasure(nodeId),
      getViewport: () => latest.current.flow.getViewport(),
      toCanvasPosition: (point) => latest.current.flow.screenToFlowPosition(point),
      showAll() {
        const view = findOverview(canvas.getNodes(), element);
        if (view) void latest.current.flow.setViewport(view, MOVE);
      },
      getCenter: () => latest.current.flow.screenToFlowPosition(centerOf(element)),
      followNode(nodeId, reason) {
        if (!canvas.isFollowing()) {
          void showNew(nodeId, reason === ASKED_FOR);
          return;
        }
        const { flow } = latest.current;
        if (!flow.viewportInitialized) {
          console.log(`[Follow] skipped (${reason}) - flow not ready`);
          return;
        }
        const node = canvas.getNode(nodeId);
        if (!node) return;
        centreOn(flow, node, flow.getZoom());
      },
    });
    const first = findShownMessage(store.getState(), latest.current.flow.getViewport(), element);
    if (first) void focusInput(first.id, false);
    return takeBack;
  }, [canvas, store, lendView, element]);
}

/**
 * Sending a message takes its text box away, and then the keyboard belongs to nothing. So it does after a press of the
 * pointer, though the button keeps the focus.
 */
function isKeyboardInUse(): boolean {
  const { activeElement, body } = document;
  // The screen itself has the focus until a part of it takes it.
  return (
    activeElement !== body && !activeElement?.matches('main, button:not(:focus-visible, [role=dialog] *)')
  );
}

function centerOf(element: HTMLElement): Point {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
