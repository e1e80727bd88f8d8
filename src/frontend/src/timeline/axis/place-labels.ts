import { shortenText } from '../../../../shared/cut-text.js';
import type { TimelineMarker } from './markers.js';

export type MarkerPlace = { marker: TimelineMarker; x: number; y: number };

type PlacedLabel = {
  marker: TimelineMarker;
  text: string;
  x: number;
  y: number;
  /** Leads from the dot to words that stand above or below it. */
  pole: { x: number; top: number; bottom: number } | null;
};

type Side = keyof typeof FIRST_ROW;
type Box = { left: number; right: number; top: number; bottom: number };

type Room = { axisY: number; width: number; height: number; otherWords?: readonly Box[] };

const LONGEST_TEXT = 36;
const LETTER_WIDTH = 7;
const LINE_HEIGHT = 20;
const DOT_ROOM = 9;
/** From the axis to the first row of words, above and below the years, and how many rows there may be. */
const FIRST_ROW = { above: 20, below: 50 };
const MOST_ROWS = 12;
const SIDES = [
  ['above', 'below'],
  ['below', 'above'],
] as const;
/** Between words and their pole or dot. */
const GAP = 4;
const EDGE = 4;
/** With more dots, words would only be seen by chance. */
const MOST_DOTS = 150;

/** Words beside the dots, as far as they cover neither each other nor a dot nor `otherWords`. */
export function placeLabels(places: readonly MarkerPlace[], room: Room): PlacedLabel[] {
  if (places.length > MOST_DOTS) return [];
  const labels = placeInRoom(places, room, room.width);
  if (labels.length === places.length) return labels;
  // Words that run towards each other bar each other's poles, unless the widest gap lies between them.
  const apart = placeInRoom(places, room, findWidestGap(places));
  return apart.length > labels.length ? apart : labels;
}

/** From `turnX` on, the words stand at the left of their poles. */
function placeInRoom(
  places: readonly MarkerPlace[],
  { axisY, width, height, otherWords = [] }: Room,
  turnX: number,
): PlacedLabel[] {
  // Tall windows have room for rows that stand apart.
  const rowHeight = Math.min(Math.max(height / 22, LINE_HEIGHT), 34);
  const taken = places.map(({ x, y }) => boxAround(x, y));
  const isFree = (box: Box) => !taken.some((each) => overlaps(box, each));
  const hasRoom = (words: Box) =>
    words.left >= EDGE &&
    words.right <= width - EDGE &&
    words.top >= 0 &&
    words.bottom <= height &&
    !otherWords.some((each) => overlaps(words, each)) &&
    isFree(words);

  /** Like a flag on its pole, as near to the axis as there is room. */
  function hoist({ marker, x, y }: MarkerPlace, isLeft: boolean, side: Side): PlacedLabel | null {
    const { text, textWidth } = measure(marker);
    const start = isLeft ? x - GAP - textWidth : x + GAP;
    for (let row = 0; row < MOST_ROWS; row++) {
      const distance = FIRST_ROW[side] + row * rowHeight;
      const baseline = side === 'above' ? y - distance : y + distance;
      const box = boxOf(start, textWidth, baseline);
      const reach =
        side === 'above' ? { top: box.top, bottom: y - DOT_ROOM } : { top: y + DOT_ROOM, bottom: box.bottom };
      const pole = { left: x - 0.5, right: x + 0.5, ...reach };
      if (!hasRoom(box) || !isFree(pole)) continue;
      if (side === 'below' && otherWords.some((each) => overlaps(pole, each))) continue;
      taken.push(box, pole);
      return { marker, text, x: start, y: baseline, pole: { x, top: pole.top, bottom: pole.bottom } };
    }
    return null;
  }

  /** By turns above and below the axis, as long as there is room on both sides. */
  function placeOnPole(place: MarkerPlace, isLeft: boolean): PlacedLabel | null {
    const [first, second] = SIDES[onAxis.indexOf(place) % 2]!;
    return hoist(place, isLeft, first) ?? hoist(place, isLeft, second);
  }

  function placeBeside({ marker, x, y }: MarkerPlace): PlacedLabel | null {
    const { text, textWidth } = measure(marker);
    const starts = [x + DOT_ROOM + GAP, x - DOT_ROOM - GAP - textWidth];
    const start = starts.find((each) => hasRoom(boxOf(each, textWidth, y + 4)));
    if (start === undefined) return null;
    taken.push(boxOf(start, textWidth, y + 4));
    return { marker, text, x: start, y: y + 4, pole: null };
  }

  const onAxis = places.filter(({ y }) => y === axisY).sort((a, b) => a.x - b.x);
  const standsRight = ({ marker, x }: MarkerPlace) =>
    x < turnX && x + GAP + measure(marker).textWidth <= width - EDGE;
  return [
    ...places.filter(({ y }) => y !== axisY).map(placeBeside),
    // From the last to the first, so that each pole rises to the left of the words that are there already.
    ...onAxis
      .filter(standsRight)
      .reverse()
      .map((place) => placeOnPole(place, false)),
    // At the right edge the words stand at the left of their poles, and all is the other way round.
    ...onAxis.filter((place) => !standsRight(place)).map((place) => placeOnPole(place, true)),
  ].filter((label) => label !== null);
}

/** Where the dots go on after it. */
function findWidestGap(places: readonly MarkerPlace[]): number {
  const xs = places.map(({ x }) => x).sort((a, b) => a - b);
  const gaps = xs.map((x, index) => x - (xs[index - 1] ?? 0));
  return xs[gaps.indexOf(Math.max(...gaps))]!;
}

function measure({ content }: TimelineMarker) {
  const text = shortenText(content, LONGEST_TEXT);
  return { text, textWidth: text.length * LETTER_WIDTH };
}

function boxOf(left: number, textWidth: number, baseline: number): Box {
  return { left, right: left + textWidth, top: baseline - LINE_HEIGHT + 4, bottom: baseline + 3 };
}

function boxAround(x: number, y: number): Box {
  return { left: x - DOT_ROOM, right: x + DOT_ROOM, top: y - DOT_ROOM, bottom: y + DOT_ROOM };
}

function overlaps(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
