import { MiniMap, type OnMove } from '@xyflow/react';

const SHOWN_AFTERWARDS_MS = 1500;

/** Above the bar of nodes. */
const SIZE = { width: 160, height: 100, bottom: 56 };

/** The small map tells where one is while one moves about, and covers nothing while one reads or writes. */
export function QuietMap() {
  return <MiniMap pannable zoomable style={SIZE} />;
}

/** Only what the user moves counts: the canvas also goes by itself to where they are about to write. */
export function markMoving(element: HTMLElement): { onMoveStart: OnMove; onMove: OnMove } {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const mark: OnMove = (event) => {
    if (!event) return;
    element.dataset.moving = '';
    clearTimeout(timer);
    timer = setTimeout(() => delete element.dataset.moving, SHOWN_AFTERWARDS_MS);
  };
  return { onMoveStart: mark, onMove: mark };
}
