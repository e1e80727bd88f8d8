import {
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { TimelineMarker } from './markers.js';
import {
  type Anchors,
  clampWindow,
  findBounds,
  findLifeStart,
  fitWindow,
  panWindow,
  spanOf,
  type TimelineRange,
  windowAround,
  zoomWindow,
} from './time-window.js';

/** How far a hand moves while it clicks, in pixels. */
const CLICK_REACH = 4;

/** What the user sees of the timeline: all of it at first, then where they zoom and drag. */
export function useTimelineWindow(
  drawing: RefObject<HTMLElement | null>,
  markers: readonly TimelineMarker[],
  birth: number | null,
) {
  const anchors = useMemo<Anchors>(() => {
    const now = Date.now();
    const times = markers.map(({ time }) => time);
    const lifeStart = findLifeStart(times, now);
    return { earliest: times[0] ?? null, lifeStart, latest: times.at(-1) ?? null, birth, now };
  }, [markers, birth]);
  const bounds = useMemo(() => findBounds(anchors), [anchors]);
  const [range, setRange] = useState(() => fitWindow(anchors));
  const [fittedFor, setFittedFor] = useState(anchors);
  if (fittedFor !== anchors) {
    const fitted = fitWindow(fittedFor);
    const isMoved = range.viewStart !== fitted.viewStart || range.viewEnd !== fitted.viewEnd;
    setFittedFor(anchors);
    // Whoever has gone somewhere and changes an event there wants to stay.
    if (!isMoved || fittedFor.birth !== birth) setRange(fitWindow(anchors));
  }

  useEffect(() => {
    const surface = drawing.current;
    // React listens to wheels passively, and the page would scroll along.
    const zoom = (event: WheelEvent) => {
      event.preventDefault();
      const { left, width } = surface!.getBoundingClientRect();
      setRange((shown) => zoomWindow(shown, bounds, (event.clientX - left) / width, event.deltaY));
    };
    surface?.addEventListener('wheel', zoom, { passive: false });
    return () => surface?.removeEventListener('wheel', zoom);
  }, [drawing, bounds]);

  const drag = useRef<{ x: number; range: TimelineRange } | null>(null);
  const isDragged = useRef(false);
  const endDrag = () => {
    drag.current = null;
  };
  const dragging = {
    onPointerDown(event: PointerEvent) {
      isDragged.current = false;
      const isMarker = event.target instanceof SVGCircleElement;
      if (event.button === 0 && !isMarker) drag.current = { x: event.clientX, range };
    },
    onPointerMove(event: PointerEvent) {
      if (!drag.current) return;
      isDragged.current ||= Math.abs(event.clientX - drag.current.x) > CLICK_REACH;
      const share = (event.clientX - drag.current.x) / event.currentTarget.clientWidth;
      setRange(panWindow(drag.current.range, bounds, share));
    },
    onPointerUp: endDrag,
    onPointerLeave: endDrag,
    /** Words that were dragged along are under the pointer still, and nobody has meant to open them. */
    onClickCapture(event: MouseEvent) {
      if (isDragged.current) event.stopPropagation();
      isDragged.current = false;
    },
  };

  return {
    range,
    /** There is nothing further away. */
    isWidest: spanOf(range) >= spanOf(bounds),
    dragging,
    fit: () => setRange(fitWindow(anchors)),
    /** Zooms as if a wheel had turned over this time, or over the middle. */
    zoom(wheelDelta: number, time = (range.viewStart + range.viewEnd) / 2) {
      const share = (time - range.viewStart) / spanOf(range);
      setRange(zoomWindow(range, bounds, share, wheelDelta));
    },
    /** Goes as near as all from `start` to `end` can be seen. */
    approach: (start: number, end: number) => setRange(clampWindow(windowAround(start, end), bounds)),
    /** Moves only if the time is out of sight. */
    reveal(time: number) {
      if (time >= range.viewStart && time <= range.viewEnd) return;
      const middle = (range.viewStart + range.viewEnd) / 2;
      setRange(panWindow(range, bounds, (middle - time) / spanOf(range)));
    },
  };
}
