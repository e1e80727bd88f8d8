import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import { readStored, store } from '#lib/window/storage.js';
import { isRecord } from '#shared/values/unknown-values.js';

type Position = { x: number; y: number };

const KEY_STEP = 16;
const KEY_MOVES: Record<string, Position> = {
  ArrowLeft: { x: -KEY_STEP, y: 0 },
  ArrowRight: { x: KEY_STEP, y: 0 },
  ArrowUp: { x: 0, y: -KEY_STEP },
  ArrowDown: { x: 0, y: KEY_STEP },
};

/**
 * Where the user has put a bar within its area, kept from one start to the next; null until they have. `gripProps` belong
 * to the control by which they move it, with the pointer or the arrow keys.
 */
export function useDraggablePosition(storageKey: string) {
  const [position, setPosition] = useState(() => readPosition(storageKey));
  const barRef = useRef<HTMLElement>(null);
  /** From the pointer to the bar's corner, while the user drags. */
  const offset = useRef<Position | null>(null);

  function moveTo(wanted: Position): void {
    const bar = barRef.current;
    const area = bar?.offsetParent;
    if (!bar || !area) return;
    setPosition({
      x: clamp(wanted.x, area.clientWidth - bar.offsetWidth),
      y: clamp(wanted.y, area.clientHeight - bar.offsetHeight),
    });
  }

  function keepPosition(): void {
    offset.current = null;
    if (position) store(storageKey, JSON.stringify(position));
  }

  const gripProps = {
    onPointerDown(event: PointerEvent<HTMLElement>): void {
      const bar = barRef.current;
      if (!bar) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      // A small window can show the bar elsewhere than at its stored position.
      offset.current = { x: bar.offsetLeft - event.clientX, y: bar.offsetTop - event.clientY };
    },
    onPointerMove({ clientX, clientY }: PointerEvent): void {
      if (offset.current) moveTo({ x: clientX + offset.current.x, y: clientY + offset.current.y });
    },
    onLostPointerCapture: keepPosition,
    onKeyUp: keepPosition,
    onKeyDown(event: KeyboardEvent): void {
      const move = KEY_MOVES[event.key];
      const bar = barRef.current;
      if (!move || !bar) return;
      event.preventDefault();
      moveTo({ x: bar.offsetLeft + move.x, y: bar.offsetTop + move.y });
    },
  };

  return { position, barRef, gripProps };
}

function clamp(value: number, max: number): number {
  return Math.round(Math.max(0, Math.min(value, max)));
}

function readPosition(storageKey: string): Position | null {
  try {
    const stored: unknown = JSON.parse(readStored(storageKey) ?? 'null');
    if (!isRecord(stored)) return null;
    const { x, y } = stored;
    return typeof x === 'number' && typeof y === 'number' ? { x, y } : null;
  } catch {
    return null;
  }
}
