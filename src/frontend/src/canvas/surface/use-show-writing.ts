import { useReactFlow } from '@xyflow/react';
import { useEffect } from 'react';
import { readFreeWidth } from '#lib/ui/room-for-panel.js';
import { useLatest } from '#lib/ui/use-latest.js';
import type { GraphViewport } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { moveToShow, moveToWrite } from './move-to-show.js';
import { type Box, boxOf, isSameView } from './near-view.js';
import { nodeIdAround } from './node-id-around.js';
import { READABLE_ZOOM, ROOM_OF_BARS, readRoomBelowWork } from './view-frame.js';

const ROUNDED_CORNER = 8;

/**
 * Whoever writes in a node that is too small to read, partly outside the window, or below a bar or panel, gets it into
 * sight. So does who comes by keyboard to one of its fields or buttons.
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
      const before = canvas.getViewport();
      const box = boxOf(node);
      // Below the field is the button that sends what is written.
      const isEndHidden = moveToShow(box, before, element).y < before.y;
      if (before.zoom >= READABLE_ZOOM && isInSight(target) && !isEndHidden) return;
      const view = moveToWrite(box, before, element);
      if (isWhole(box, view, element)) void latestFlow.current.setViewport(view);
      // Of a node that is too large, the user has chosen what to see, as far as that is where they write.
      else showPart(target);
    }

    function showPart(part: HTMLElement): void {
      const before = latestFlow.current.getViewport();
      const roomBelow = readRoomBelowWork();
      const box = boxOfPart(part, before.zoom);
      const free = element.clientHeight - ROOM_OF_BARS - roomBelow;
      if ((box.bottom - box.top) * before.zoom > free) return;
      const view = moveToShow(box, before, element, roomBelow);
      if (!isSameView(view, before)) void latestFlow.current.setViewport(view);
    }

    /** A press with the pointer must find what it was meant for where it was. */
    let isByKey = false;
    const noteKey = ({ key }: KeyboardEvent) => {
      isByKey = key === 'Tab';
    };
    const notePointer = () => {
      isByKey = false;
    };
    const onFocus = ({ target }: FocusEvent) => {
      const isPart = target instanceof HTMLElement && target.parentElement?.closest('.react-flow__node');
      if (isByKey && isPart) showPart(target);
    };

    const removal = new AbortController();
    const { signal } = removal;
    element.addEventListener('input', onInput, { signal });
    element.addEventListener('focusin', onFocus, { signal });
    window.addEventListener('keydown', noteKey, { capture: true, signal });
    window.addEventListener('pointerdown', notePointer, { capture: true, signal });
    return () => removal.abort();
  }, [canvas, element]);
}

/** Measured from the drawing itself, which the browser may have scrolled just now to what has the focus. */
function boxOfPart(part: HTMLElement, zoom: number): Box {
  const origin = part.closest('.react-flow__viewport')!.getBoundingClientRect();
  const { left, top, right, bottom } = part.getBoundingClientRect();
  return {
    left: (left - origin.left) / zoom,
    top: (top - origin.top) / zoom,
    right: (right - origin.left) / zoom,
    bottom: (bottom - origin.top) / zoom,
  };
}

function isWhole(
  { top, right, bottom }: Box,
  { x, y, zoom }: GraphViewport,
  { clientWidth, clientHeight }: HTMLElement,
): boolean {
  const isTopShown = top * zoom + y > 0;
  return isTopShown && right * zoom + x < readFreeWidth(clientWidth) && bottom * zoom + y < clientHeight;
}

function isInSight(field: HTMLElement): boolean {
  const { left, top, right, bottom } = field.getBoundingClientRect();
  return [left + ROUNDED_CORNER, right - ROUNDED_CORNER].every((x) =>
    [top + ROUNDED_CORNER, bottom - ROUNDED_CORNER].every((y) => document.elementFromPoint(x, y) === field),
  );
}
