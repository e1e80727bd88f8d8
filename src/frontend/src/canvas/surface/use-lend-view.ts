import { useReactFlow, useUpdateNodeInternals } from '@xyflow/react';
import { useEffect } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import type { Point } from '../controller/canvas-ops.js';
import { centreOn, MOVE } from './centre-on.js';
import { bringBack } from './far-hiding.js';
import { isSameView } from './near-view.js';
import { nodeIdAround } from './node-id-around.js';
import { findViewOf, findViewOfNew, findViewOfNext, isWritingInNode } from './show-new-node.js';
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
    /** Where the view is on its way to. Computed from the midst of it, the next move would lead elsewhere. */
    let goal: GraphViewport | null = null;
    /** What has last come from elsewhere, or was asked for. */
    let newsId = '';
    /** Since the view was last brought anywhere, the user has scrolled to where they read. */
    let hasScrolled = false;
    /** Ends what still waits when the view goes: it knows nothing of the next one's goal and news. */
    const removal = new AbortController();
    const { signal } = removal;

    const getViewport = () => goal ?? latest.current.flow.getViewport();

    function moveTo(view: GraphViewport | undefined): void {
      if (!view) return;
      goal = view;
      hasScrolled = false;
      // It also ends where the user takes hold of the view.
      void latest.current.flow.setViewport(view, MOVE).then(() => {
        if (goal === view) goal = null;
      });
    }

    /** Its size counts, and so does what has happened by then. What lies far away may never be drawn. */
    async function whenDrawn(nodeId: string): Promise<CanvasNode | undefined> {
      let looks = 0;
      do await canvas.settle();
      while (++looks < MOST_LOOKS && isUndrawn(nodeId));
      return canvas.getNode(nodeId);
    }

    async function showPartOfTurn(nodeId: string): Promise<void> {
      const node = await whenDrawn(nodeId);
      if (node) moveTo(findViewOfNew(canvas, node, { viewport: getViewport(), element }));
    }

    async function showNode(nodeId: string, isAsked: boolean): Promise<void> {
      const node = await whenDrawn(nodeId);
      if (!node) return;
      const findView = () => findViewOf(node, getViewport(), element);
      const show = () => moveTo(findView());
      if (!isAsked && (isWritingInNode() || isReading())) {
        if (isSameView(findView(), getViewport())) return;
        showToast('There is something new on the canvas.', 6000, 'info', { label: 'Show', onClick: show });
        return;
      }
      newsId = nodeId;
      show();
    }

    /** Who is at work in another window or beside the canvas wants to see there what comes of it. */
    function isReading(): boolean {
      const { activeElement, body } = document;
      const isHere = activeElement === body || element.contains(activeElement);
      return hasScrolled && isHere && document.hasFocus();
    }

    async function focusInput(nodeId: string, isAsked: boolean): Promise<void> {
      const pressed = document.activeElement;
      // Nothing takes the keyboard before it has been drawn, or below the screen that covers a project as it opens.
      do await canvas.settle();
      while (!signal.aborted && (element.closest('[inert]') || isUndrawn(nodeId)));
      if (signal.aborted) return;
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
      const message = canvas.getNode(nodeId);
      if (signal.aborted || !message || nodeIdAround(document.activeElement) !== nodeId) return;
      moveTo(
        findViewOfNext(canvas, message, { viewport: getViewport(), element, news: canvas.getNode(newsId) }),
      );
    }

    function follow(nodeId: string, reason: string): void {
      const { flow } = latest.current;
      if (!flow.viewportInitialized) {
        console.log(`[Follow] skipped (${reason}) - flow not ready`);
        return;
      }
      const node = canvas.getNode(nodeId);
      if (node) centreOn(flow, node, flow.getZoom());
    }

    const isUndrawn = (nodeId: string) => canvas.getNode(nodeId) && !canvas.measure(nodeId);

    const takeBack = lendView({
      focusInput: (nodeId, { isAsked } = { isAsked: false }) => void focusInput(nodeId, isAsked),
      remeasure: (nodeId) => latest.current.remeasure(nodeId),
      getViewport,
      toCanvasPosition: (point) => latest.current.flow.screenToFlowPosition(point),
      showAll: () => moveTo(findOverview(canvas.getNodes(), element)),
      getCenter: () => latest.current.flow.screenToFlowPosition(centerOf(element)),
      followNode(nodeId, reason) {
        if (canvas.isFollowing()) follow(nodeId, reason);
        else void showPartOfTurn(nodeId);
      },
      showNode(nodeId, { isAsked } = { isAsked: false }) {
        if (canvas.isFollowing()) follow(nodeId, 'new-node');
        else void showNode(nodeId, isAsked);
      },
    });
    const noteScrolling = () => {
      hasScrolled = true;
    };
    element.addEventListener('wheel', noteScrolling, { passive: true, capture: true, signal });
    const first = findShownMessage(store.getState(), latest.current.flow.getViewport(), element);
    if (first) void focusInput(first.id, false);
    return () => {
      takeBack();
      removal.abort();
    };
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
