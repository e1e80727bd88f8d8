/*
 * Draws the timeline and keeps its dots, words, list and card in step. The window in time and the
 * measured size give each marker its place on every render, and `arrangeDrawing` turns these into
 * dots, labels and busy columns. Dots, words, list and arrow keys all set the same pointed marker,
 * while opening one goes out through `onSelect` and comes back as `selection`. Handlers for dots
 * and list read the newest places through refs, so they need not change when the timeline moves.
 */
import {
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useCallback,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { arrangeDrawing } from './arrange-drawing.js';
import { AxisLine, RangeCaption } from './axis-line.js';
import { BusyColumns } from './busy-columns.js';
import { EventList, type ListGoal } from './event-list.js';
import { EventMarker } from './event-marker.js';
import { LabelPoles, LabelWords } from './label-words.js';
import { MarkerLabel } from './marker-label.js';
import {
  domIdOf,
  isSame,
  TIMELINE_EVENT_COLOR,
  TIMELINE_KEYSTONE_COLOR,
  type TimelineMarker,
  type TimelineSelection,
} from './markers.js';
import { MomentLine } from './moment-line.js';
import type { MarkerPlace } from './place-labels.js';
import { markerY, stackLevels } from './stack-levels.js';
import { spanOf } from './time-window.js';
import { useDrawingSize } from './use-drawing-size.js';
import { useTimelineWindow } from './use-timeline-window.js';
import { ZoomButtons } from './zoom-buttons.js';

export type DrawingControls = { fit: () => void };

type TimelineDrawingProps = {
  controls: Ref<DrawingControls>;
  /** In the order of time. */
  markers: readonly TimelineMarker[];
  birth: number | null;
  selection: TimelineSelection | null;
  onSelect: (selection: TimelineSelection) => void;
  /** Tells of what is selected, beside its dot. */
  card: ReactNode;
  /** Lies over the drawing. */
  children?: ReactNode;
};

const AXIS_FRACTION = 0.55;
/**
 * In the units of a wheel's turn, where below 0 zooms in. In `zoomWindow`, 200 makes the window
 * about 1.35 times as wide.
 */
const KEY_ZOOM = 200;
const CARD_WIDTH = 460;
const CARD_GAP = 18;

/**
 * A life on one line: the wheel zooms, dragging moves, a click opens. With the keyboard the arrows go from one event to
 * the next, Enter opens, plus and minus zoom.
 */
export function TimelineDrawing(props: TimelineDrawingProps) {
  const { controls, markers, birth, selection, onSelect, card, children } = props;
  // `area` is measured for the size of the drawing; `surface` inside it takes focus, keys and
  // dragging, and is the origin for pointer positions.
  const area = useRef<HTMLDivElement>(null);
  const surface = useRef<HTMLDivElement>(null);
  const { width, height } = useDrawingSize(area);
  const { range, isWidest, dragging, fit, zoom, reveal, approach } = useTimelineWindow(
    surface,
    markers,
    birth,
  );
  useImperativeHandle(controls, () => ({ fit }));

  // Only kind and id count here. The marker itself is looked up anew on each render, so its
  // content is current after an edit.
  const [pointed, setPointed] = useState<TimelineSelection | null>(null);
  const [isReachedByKey, setIsReachedByKey] = useState(false);
  const [listGoal, setListGoal] = useState<ListGoal | null>(null);
  // An edit takes it away while the pointer still rests there.
  const hovered = markers.find((marker) => isSame(marker, pointed)) ?? null;

  // With a height of 400 the axis lies at 220, which leaves 220 pixels for keystones above and 180
  // for events below. Each side is therefore spaced by its own deepest stack.
  const axisY = AXIS_FRACTION * height;
  const levels = useMemo(() => {
    const keystones = markers.filter(({ kind }) => kind === 'keystone');
    const events = markers.filter(({ kind }) => kind === 'event');
    return {
      keystone: stackLevels(keystones, axisY),
      event: stackLevels(events, height - axisY),
    };
  }, [markers, axisY, height]);

  // Linear, and not cut off at the edges: in a window from 0 to 100 on 800 pixels, 25 lies at 200
  // and 110 at 880.
  const toX = (time: number) => ((time - range.viewStart) / spanOf(range)) * width;
  const isInSight = (x: number, margin = 20) => x >= -margin && x <= width + margin;
  const now = Date.now();
  const { places, columns, labels, dots } = arrangeDrawing({
    markers,
    range,
    width,
    height,
    axisY,
    toX,
    yOf: (marker) => markerY(marker, axisY, levels[marker.kind]),
    moments: birth === null ? [now] : [birth, now],
    chosen: [hovered, selection],
  });
  // Undefined where nothing is selected or the selection has no place; the card then hangs from
  // the middle of the axis.
  const chosen = places.find(({ marker }) => isSame(marker, selection));

  const latestPlaces = useRef(places);
  const latestReveal = useRef(reveal);
  // Has no dependencies on purpose: it runs after each render and before the browser paints, so a
  // pointer event is measured against the places on the screen.
  useLayoutEffect(() => {
    latestPlaces.current = places;
    latestReveal.current = reveal;
  });
  const openFromList = useCallback(
    ({ kind, id, time }: TimelineMarker) => {
      latestReveal.current(time);
      onSelect({ kind, id });
    },
    [onSelect],
  );
  // Hit circles may overlap, and the topmost one gets the event whichever dot is nearer. With dots
  // at 100 and 108 and the pointer at 105, the second wins by 3 pixels to 5. Without a start value
  // `reduce` throws on an empty list, so this may only be called while there are places, as from
  // the dots' own handlers.
  const markerAt = useCallback(({ clientX, clientY }: { clientX: number; clientY: number }) => {
    const { left, top } = surface.current!.getBoundingClientRect();
    const distance = ({ x, y }: MarkerPlace) => Math.hypot(x + left - clientX, y + top - clientY);
    return latestPlaces.current.reduce((nearest, place) =>
      distance(place) < distance(nearest) ? place : nearest,
    ).marker;
  }, []);
  const hover = useCallback(
    (event: { clientX: number; clientY: number } | null) => setPointed(event && markerAt(event)),
    [markerAt],
  );
  // Asks `markerAt` just as `hover` does, so a click opens the dot that is highlighted and not the
  // one whose circle was hit.
  const select = useCallback(
    (event: { clientX: number; clientY: number }) => {
      const { kind, id } = markerAt(event);
      onSelect({ kind, id });
    },
    [markerAt, onSelect],
  );

  const goTo = (start: number, end: number) => {
    approach(start, end);
    // A new object each time, so the list sees a changed goal even when the same end is asked for
    // twice.
    setListGoal({ until: end });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (step) {
      // What is pointed at comes before what is selected, so the arrows go on from where the
      // pointer or the last key left off.
      const at = markers.findIndex((marker) => isSame(marker, hovered ?? selection));
      // With nothing to start from, either arrow takes the earliest marker in sight. Beyond the
      // first or last one the index finds nothing, and the key is left to the browser.
      const next = at < 0 ? markers.find(({ time }) => isInSight(toX(time))) : markers[at + step];
      if (!next) return;
      setPointed(next);
      reveal(next.time);
    } else if ((event.key === 'Enter' || event.key === ' ') && hovered) {
      onSelect({ kind: hovered.kind, id: hovered.id });
    } else if (event.key === '+' || event.key === '-') {
      // Zooms around the pointed marker if there is one, so it is not lost from sight.
      zoom(event.key === '+' ? -KEY_ZOOM : KEY_ZOOM, hovered?.time);
    } else return;
    // Reached only by keys that were used here; others, such as Tab, keep their usual effect.
    event.preventDefault();
  };

  const draw = ({ marker, x, y }: MarkerPlace) => {
    // Relative to the dot: a date from 300 to 340 with its dot at 320 becomes "-20 20". Moving
    // shifts both alike, so the rounded ends stay equal, and as a string they also compare equal
    // in the memo of `EventMarker`, which an array would not. Only the `transform` around it
    // changes.
    const [barStart, barEnd] = marker.span.map((time) => Math.round(toX(time) - x));
    const isSelected = isSame(marker, selection);
    return (
      <g key={domIdOf(marker)} transform={`translate(${x} ${y})`}>
        <EventMarker
          marker={marker}
          domId={domIdOf(marker)}
          stem={axisY - y}
          bar={barEnd! - barStart! > 4 ? `${barStart} ${barEnd}` : null}
          hitRadius={levels[marker.kind].hitRadius}
          isSelected={isSelected}
          isHighlighted={isSelected || isSame(marker, hovered)}
          onHover={hover}
          onSelect={select}
        />
      </g>
    );
  };

  // Later SVG elements cover earlier ones and get the pointer first: poles lie under the dots,
  // keystones under events, and the words on top.
  return (
    <div className="relative flex min-h-0 w-full flex-1 flex-col overflow-hidden">
      <div
        ref={area}
        className={classNames(
          'relative min-h-72 overflow-hidden',
          markers.length > 0 ? 'h-[52%] shrink-0' : 'flex-1',
        )}
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useAriaPropsSupportedByRole: it is a list box as soon as there are options */}
        <div
          ref={surface}
          role={markers.length > 0 ? 'listbox' : 'group'}
          aria-label="Life events"
          aria-activedescendant={hovered ? domIdOf(hovered) : undefined}
          tabIndex={0}
          className={classNames(
            'size-full cursor-grab touch-none select-none active:cursor-grabbing',
            isReachedByKey ? '-outline-offset-2' : 'outline-none',
          )}
          // Browsers would frame it at the first key after a click too, such as the Escape that closes the card.
          onFocus={({ currentTarget }) => setIsReachedByKey(currentTarget.matches(':focus-visible'))}
          onKeyDown={onKeyDown}
          {...dragging}
        >
          <svg role="presentation" width={width} height={height} className="block">
            <AxisLine range={range} width={width} y={axisY} toX={toX} isInSight={isInSight} />
            <BusyColumns columns={columns} axisY={axisY} onApproach={goTo} />
            {birth !== null && isInSight(toX(birth), 5) && (
              <MomentLine label="birth" x={toX(birth)} {...{ axisY, columns }} color={TIMELINE_EVENT_COLOR} />
            )}
            {isInSight(toX(now), 5) && (
              <MomentLine
                label="now"
                x={toX(now)}
                {...{ axisY, columns }}
                color={TIMELINE_KEYSTONE_COLOR}
                isPulsing
              />
            )}
            <LabelPoles labels={labels} hovered={hovered} />
            {dots.filter(({ marker }) => marker.kind === 'keystone').map(draw)}
            {dots.filter(({ marker }) => marker.kind === 'event').map(draw)}
            <LabelWords
              labels={labels}
              hovered={hovered}
              onPoint={setPointed}
              onSelect={onSelect}
              onApproach={goTo}
            />
          </svg>
        </div>
        <RangeCaption range={range} />
        {hovered?.kind === 'event' && !isSame(hovered, selection) && (
          <MarkerLabel
            marker={hovered}
            x={toX(hovered.time)}
            y={markerY(hovered, axisY, levels.event)}
            width={width}
          />
        )}
        {markers.length > 0 && (
          <ZoomButtons isWidest={isWidest} onZoom={(isCloser) => zoom(isCloser ? -KEY_ZOOM : KEY_ZOOM)} />
        )}
        {children}
      </div>
      {markers.length > 0 && (
        <EventList
          markers={markers}
          selection={selection}
          goal={listGoal}
          onPoint={setPointed}
          onOpen={openFromList}
        />
      )}
      {card && (
        <div
          style={placeCard(chosen ?? { x: width / 2, y: axisY }, width)}
          className="pointer-events-none absolute flex flex-col"
        >
          {card}
        </div>
      )}
    </div>
  );
}

/** Below the dot, where it may cover the list. */
function placeCard({ x, y }: { x: number; y: number }, width: number) {
  // On 1000 pixels the card is 460 wide, and its left edge stays between 18 and 522 however near
  // the edge the dot is. On 400 it shrinks to 364 and stands at 18.
  const cardWidth = Math.min(CARD_WIDTH, width - 2 * CARD_GAP);
  const left = Math.min(Math.max(x - cardWidth / 2, CARD_GAP), width - cardWidth - CARD_GAP);
  // With both `top` and `bottom` set, the height is what remains below the dot. `y` holds here
  // too, since the drawing begins at the top of the element that the card is placed in.
  return { left, width: cardWidth, top: y + CARD_GAP, bottom: CARD_GAP };
}
