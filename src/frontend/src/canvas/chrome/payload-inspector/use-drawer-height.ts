import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import { readStored, store } from '#lib/window/storage.js';

const MIN_HEIGHT = 200;
const MAX_HEIGHT = 600;
const DEFAULT_HEIGHT = 320;
const KEY_STEP = 20;

/** The height that the user gives a drawer by its upper edge, kept from one start to the next. */
export function useDrawerHeight({ storageKey, label }: { storageKey: string; label: string }) {
  const [height, setHeight] = useState(() =>
    clamp(Number.parseInt(readStored(storageKey) ?? '', 10) || DEFAULT_HEIGHT),
  );
  const grabbed = useRef<{ y: number; height: number } | null>(null);

  function keepHeight(): void {
    grabbed.current = null;
    store(storageKey, String(height));
  }

  const edgeProps = {
    role: 'separator',
    tabIndex: 0,
    'aria-label': label,
    'aria-orientation': 'horizontal' as const,
    'aria-valuenow': height,
    'aria-valuemin': MIN_HEIGHT,
    'aria-valuemax': MAX_HEIGHT,
    onPointerDown({ currentTarget, pointerId, clientY }: PointerEvent): void {
      currentTarget.setPointerCapture(pointerId);
      grabbed.current = { y: clientY, height };
    },
    onPointerMove({ clientY }: PointerEvent): void {
      if (grabbed.current) setHeight(clamp(grabbed.current.height + grabbed.current.y - clientY));
    },
    onLostPointerCapture: keepHeight,
    onKeyDown({ key }: KeyboardEvent): void {
      if (key === 'ArrowUp') setHeight(clamp(height + KEY_STEP));
      if (key === 'ArrowDown') setHeight(clamp(height - KEY_STEP));
    },
    onKeyUp: keepHeight,
  };

  return { height, edgeProps };
}

function clamp(height: number): number {
  return Math.min(MAX_HEIGHT, Math.max(MIN_HEIGHT, height));
}
