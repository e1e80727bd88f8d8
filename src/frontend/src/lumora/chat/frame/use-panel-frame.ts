import { type PointerEvent, useLayoutEffect, useRef, useState } from 'react';
import { leavesRoom } from '#lib/ui/room-for-panel.js';
import { forget, readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { recordOf } from '#shared/values/unknown-values.js';
import {
  chosenFrame,
  defaultFrame,
  fitFrame,
  type Handle,
  isMoved,
  LUMORA_CHAT_DEFAULT_HEIGHT,
  moveFrame,
  type PanelFrame,
  type Room,
  resizeFrame,
} from './panel-frame.js';

type Change = (start: PanelFrame, dx: number, dy: number, room: Room) => void;

export type DragProps = ReturnType<typeof usePanelFrame>['moveProps'];

/** Where the panel stands, kept from one start to the next, and what the user moves it by. */
export function usePanelFrame() {
  // A window that was small for a while gives the panel back its place.
  const [wanted, setWanted] = useState(readFrame);
  const [room, setRoom] = useState(measureRoom);
  const drag = useRef<{ pointerX: number; pointerY: number; start: PanelFrame } | null>(null);
  const frame = fitFrame(chosenFrame(wanted, room), room);

  useLayoutEffect(() => {
    const measure = () => setRoom(measureRoom());
    measure();
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, []);

  function place({ x, y, w, h }: PanelFrame, size: Partial<PanelFrame>): void {
    if (isMoved({ x, y, w, h }, room)) {
      store(STORAGE_KEYS.lumoraChatPosition, JSON.stringify({ x, y }));
      setWanted({ x, y, ...size });
    } else {
      // It stays at the right side of the window, however wide that becomes.
      forget(STORAGE_KEYS.lumoraChatPosition);
      setWanted(size);
    }
  }

  function move(start: PanelFrame, dx: number, dy: number, room: Room): void {
    const { w, h } = wanted;
    // As high as the window, it could go nowhere.
    place(moveFrame({ ...start, h: h ?? LUMORA_CHAT_DEFAULT_HEIGHT }, dx, dy, room), { w, h });
  }

  function resize(handle: Handle, start: PanelFrame, dx: number, dy: number, room: Room): void {
    const next = resizeFrame(start, handle, dx, dy, room);
    const { w, h } = next;
    store(STORAGE_KEYS.lumoraChatSize, JSON.stringify({ w, h }));
    place(next, { w, h });
  }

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
        change(start, clientX - pointerX, clientY - pointerY, measureRoom());
      },
      onLostPointerCapture(): void {
        drag.current = null;
      },
    };
  }

  return {
    frame,
    moveProps: dragProps(move),
    resizeProps: (handle: Handle) => dragProps((...change) => resize(handle, ...change)),
    reset: () => {
      forget(STORAGE_KEYS.lumoraChatPosition);
      forget(STORAGE_KEYS.lumoraChatSize);
      setWanted({});
    },
  };
}

/** Whether the panel, as wide as the user has it, can stand beside the screens instead of over them. */
export function hasRoomForPanel(): boolean {
  return leavesRoom(defaultFrame(measureRoom(), readFrame().w).x);
}

function measureRoom(): Room {
  const bar = document.querySelector('[data-app-nav-bar]');
  const top = Math.max(0, bar?.getBoundingClientRect().bottom ?? 0);
  return { width: window.innerWidth, height: window.innerHeight, top };
}

function readFrame(): Partial<PanelFrame> {
  return {
    ...readNumbers(STORAGE_KEYS.lumoraChatPosition, ['x', 'y']),
    ...readNumbers(STORAGE_KEYS.lumoraChatSize, ['w', 'h']),
  };
}

/** The stored numbers when all of them are there, else none. */
function readNumbers(key: string, names: string[]): Partial<PanelFrame> {
  try {
    const stored = recordOf(JSON.parse(readStored(key) ?? 'null'));
    const isWhole = names.every((name) => typeof stored[name] === 'number');
    return isWhole ? stored : {};
  } catch {
    return {};
  }
}
