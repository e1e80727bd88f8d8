import { type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { recordOf } from '../../../../../shared/records.js';
import { readStored, STORAGE_KEYS, store } from '../../../lib/storage.js';
import {
  defaultFrame,
  fitFrame,
  type Handle,
  moveFrame,
  type PanelFrame,
  type Room,
  resizeFrame,
} from './panel-frame.js';

type Change = (start: PanelFrame, dx: number, dy: number, room: Room) => PanelFrame;

export type DragProps = ReturnType<typeof usePanelFrame>['moveProps'];

/** Where the panel stands, kept from one start to the next, and what the user moves it by. */
export function usePanelFrame() {
  const [frame, setFrame] = useState(readFrame);
  const drag = useRef<{ pointerX: number; pointerY: number; start: PanelFrame } | null>(null);

  useLayoutEffect(() => {
    const refit = () => setFrame((current) => fitFrame(current, measureRoom()));
    refit();
    window.addEventListener('resize', refit);
    return () => window.removeEventListener('resize', refit);
  }, []);

  const { x, y, w, h } = frame;
  useEffect(() => store(STORAGE_KEYS.lumoraChatPosition, JSON.stringify({ x, y })), [x, y]);
  useEffect(() => store(STORAGE_KEYS.lumoraChatSize, JSON.stringify({ w, h })), [w, h]);

  function dragProps(change: Change) {
    return {
      onPointerDown(event: PointerEvent<HTMLElement>): void {
        if (event.button !== 0) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        drag.current = { pointerX: event.clientX, pointerY: event.clientY, start: frame };
      },
      onPointerMove({ clientX, clientY, buttons }: PointerEvent): void {
        // A panel that closes while it is dragged does not hear of the end.
        if (!drag.current || buttons === 0) return;
        const { pointerX, pointerY, start } = drag.current;
        setFrame(change(start, clientX - pointerX, clientY - pointerY, measureRoom()));
      },
      onLostPointerCapture(): void {
        drag.current = null;
      },
    };
  }

  return {
    frame,
    moveProps: dragProps(moveFrame),
    resizeProps: (handle: Handle) =>
      dragProps((start, dx, dy, room) => resizeFrame(start, handle, dx, dy, room)),
    reset: () => setFrame(fitFrame(defaultFrame(measureRoom()), measureRoom())),
  };
}

function measureRoom(): Room {
  const bar = document.querySelector('[data-app-nav-bar]');
  const top = Math.max(0, bar?.getBoundingClientRect().bottom ?? 0);
  return { width: window.innerWidth, height: window.innerHeight, top };
}

function readFrame(): PanelFrame {
  const usual = defaultFrame(measureRoom());
  const { x, y } = readNumbers(STORAGE_KEYS.lumoraChatPosition, { x: usual.x, y: usual.y });
  const { w, h } = readNumbers(STORAGE_KEYS.lumoraChatSize, { w: usual.w, h: usual.h });
  return { x, y, w, h };
}

/** The stored numbers when all of them are there, else the usual ones. */
function readNumbers<T extends Record<string, number>>(key: string, usual: T): T {
  try {
    const stored = recordOf(JSON.parse(readStored(key) ?? 'null'));
    const isWhole = Object.keys(usual).every((name) => typeof stored[name] === 'number');
    return isWhole ? (stored as T) : usual;
  } catch {
    return usual;
  }
}
