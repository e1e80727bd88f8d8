/*
 * Lets a pane be resized by pointer or keyboard. The width has no React state of its own: a change
 * stores the limited number and redraws, and that render reads it back from storage. The caller
 * puts `pane` on the element to be measured and `line` on the one to be dragged.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import { readStoredNumber, STORAGE_KEYS, store } from '../window/storage.js';

type PaneWidthOptions = {
  name: string;
  startWidth: number;
  minWidth: number;
  maxWidth: number;
  isAtEnd: boolean;
};

const KEY_STEP = 24;

/** The width of a pane that the user sets with the line beside it, remembered under the pane's name. */
export function usePaneWidth({ name, startWidth, minWidth, maxWidth, isAtEnd }: PaneWidthOptions) {
  const storageKey = `${STORAGE_KEYS.paneWidth}:${name}`;
  const [, redraw] = useState({});
  const limit = (wanted: number) => Math.round(Math.min(Math.max(wanted, minWidth), maxWidth));
  const width = limit(readStoredNumber(storageKey) ?? startWidth);
  const pane = useRef<HTMLDivElement>(null);
  const drag = useRef({ x: 0, width: 0 });

  const change = (wanted: number) => {
    store(storageKey, String(limit(wanted)));
    redraw({});
  };

  // In a small window the pane is narrower than the width it would like to have.
  const shownWidth = () => pane.current?.getBoundingClientRect().width ?? width;
  // A pane at the end grows leftwards: dragged from x 500 to 470 at a width of 300, it gets 300 +
  // -1 * -30 = 330.
  const outwards = isAtEnd ? -1 : 1;

  const line = {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { x: event.clientX, width: shownWidth() };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      // Moves without a press before them are mere hovering. Each move counts from where the press
      // began, so rounding and limits do not add up.
      if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
      change(drag.current.width + outwards * (event.clientX - drag.current.x));
    },
    onDoubleClick: () => change(startWidth),
    onKeyDown(event: KeyboardEvent) {
      const widths: Record<string, number> = {
        ArrowRight: shownWidth() + outwards * KEY_STEP,
        ArrowLeft: shownWidth() - outwards * KEY_STEP,
        Home: minWidth,
        End: maxWidth,
        Enter: startWidth,
      };
      // Other keys, such as Tab, keep their usual effect.
      if (!Object.hasOwn(widths, event.key)) return;
      event.preventDefault();
      change(widths[event.key]!);
    },
  };
  return { width, pane, line };
}
