import { readTextScale } from '#lib/window/text-scale.js';
import { rangeCaptionBox, tickLabelBoxes } from './axis-line.js';
import { placeColumns } from './busy-columns.js';
import { findBusyPeriods } from './busy-periods.js';
import { labelWidth } from './label-width.js';
import { isPromotedTwin, isSame, type TimelineMarker, type TimelineSelection } from './markers.js';
import { momentLabelBox } from './moment-line.js';
import { boxAround, type MarkerPlace, placeLabels } from './place-labels.js';
import { spanOf, type TimelineRange } from './time-window.js';
import { zoomButtonsBox } from './zoom-buttons.js';

type DrawingPlan = {
  markers: readonly TimelineMarker[];
  range: TimelineRange;
  width: number;
  height: number;
  axisY: number;
  toX: (time: number) => number;
  yOf: (marker: TimelineMarker) => number;
  /** Birth and now. */
  moments: readonly number[];
  /** Those have a dot wherever they are. */
  chosen: readonly (TimelineSelection | null)[];
};

const MARGIN = 20;
/** With more dots than these, those are left out that lie within `HIDDEN_BELOW` pixels of another. */
const MOST_DOTS = 150;
const HIDDEN_BELOW = 2;

/** What stands where: columns for busy times, dots for all else, and the words between them. */
export function arrangeDrawing({ markers, range, moments, chosen, ...room }: DrawingPlan) {
  const { width, height, axisY, toX, yOf } = room;
  const textScale = readTextScale();
  const pixelsPerMs = width / spanOf(range);
  const busyPeriods = findBusyPeriods(markers, { pixelsPerMs, textScale, now: Date.now() });
  const inColumns = new Set(busyPeriods.flatMap((period) => period.markers));
  const isChosen = (marker: TimelineMarker) => chosen.some((one) => isSame(marker, one));
  const places = markers
    .filter((marker) => !inColumns.has(marker) || isChosen(marker))
    .map((marker) => ({ marker, x: toX(marker.time), y: yOf(marker) }))
    .filter(({ x }) => x >= -MARGIN && x <= width + MARGIN);

  const alone = places.filter(({ marker }) => !inColumns.has(marker));
  const keystones = alone.filter(({ marker }) => marker.kind === 'keystone');
  const columns = placeColumns(busyPeriods, { axisY, width, textScale, toX, dots: keystones });

  const aloneMarkers = alone.map(({ marker }) => marker);
  // The words of such an event stand below already.
  const twins = new Set(keystones.filter(({ marker }) => isPromotedTwin(marker, aloneMarkers)));
  const otherWords = [
    ...[...twins].map(({ x, y }) => boxAround(x, y)),
    ...columns.map(({ left, right, words }) => ({ left, right, top: words.top, bottom: axisY })),
    ...moments.map((time) => momentLabelBox(toX(time), axisY, columns)),
    ...tickLabelBoxes(range, axisY, toX),
    zoomButtonsBox(width, height),
    rangeCaptionBox(range, height, textScale),
  ];
  const labels = placeLabels(
    alone.filter((place) => !twins.has(place)),
    { axisY, width, height, otherWords, textScale, widthOf: labelWidth },
  );
  const dots =
    places.length > MOST_DOTS ? withoutHidden(places, HIDDEN_BELOW / pixelsPerMs, isChosen) : places;
  return { places, columns, labels, dots };
}

/** Goes by the time between two dots: by their places, others would come and go at each step of a move. */
function withoutHidden(
  places: readonly MarkerPlace[],
  stepMs: number,
  isChosen: (marker: TimelineMarker) => boolean,
): MarkerPlace[] {
  const taken = new Set<string>();
  return places.filter(({ marker, y }) => {
    const place = `${marker.color} ${y} ${Math.floor(marker.time / stepMs)}`;
    const isHidden = taken.has(place);
    taken.add(place);
    return !isHidden || isChosen(marker);
  });
}
