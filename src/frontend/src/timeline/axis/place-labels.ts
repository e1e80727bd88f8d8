import { shortenText } from '../../../../shared/cut-text.js';
import type { TimelineMarker } from './markers.js';

export type MarkerPlace = { marker: TimelineMarker; x: number; y: number };

type PlacedLabel = {
  marker: TimelineMarker;
  text: string;
  x: number;
  y: number;
  /** Leads from the dot up to words that stand above it. */
  pole: { x: number; top: number; bottom: number } | null;
};

type Box = { left: number; right: number; top: number; bottom: number };

const LONGEST_TEXT = 36;
const LETTER_WIDTH = 6;
const LINE_HEIGHT = 15;
const DOT_ROOM = 9;
/** From the axis up to the first row of words, and how many rows there may be. */
const FIRST_ROW = 18;
const MOST_ROWS = 12;
/** Between words and their pole or dot. */
const GAP = 4;
const EDGE = 4;
/** With more dots, words would only be seen by chance. */
const MOST_DOTS = 150;

/** Words beside the dots, as far as they cover neither each other nor a dot nor `otherWords`. */
export function placeLabels(
  places: readonly MarkerPlace[],
  { axisY, width, otherWords = [] }: { axisY: number; width: number; otherWords?: readonly Box[] },
): PlacedLabel[] {
  if (places.length > MOST_DOTS) return [];
  const taken = places.map(({ x, y }) => boxAround(x, y));
  const isFree = (box: Box) => !taken.some((each) => overlaps(box, each));
  const hasRoom = (words: Box) =>
    words.left >= EDGE &&
    words.right <= width - EDGE &&
    words.top >= 0 &&
    !otherWords.some((each) => overlaps(words, each)) &&
    isFree(words);

  /** Like a flag on its pole, as low as there is room. */
  function placeAbove({ marker, x, y }: MarkerPlace, isLeft: boolean): PlacedLabel | null {
    const { text, textWidth } = measure(marker);
    const start = isLeft ? x - GAP - textWidth : x + GAP;
    for (let row = 0; row < MOST_ROWS; row++) {
      const baseline = y - FIRST_ROW - row * LINE_HEIGHT;
      const box = boxOf(start, textWidth, baseline);
      const pole = { left: x - 0.5, right: x + 0.5, top: box.top, bottom: y - DOT_ROOM };
      if (!hasRoom(box) || !isFree(pole)) continue;
      taken.push(box, pole);
      return { marker, text, x: start, y: baseline, pole: { x, top: pole.top, bottom: pole.bottom } };
    }
    return null;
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
  const fits = ({ marker, x }: MarkerPlace) => x + GAP + measure(marker).textWidth <= width - EDGE;
  return [
    ...places.filter(({ y }) => y !== axisY).map(placeBeside),
    // From the last to the first, so that each pole rises to the left of the words that are there already.
    ...onAxis
      .filter(fits)
      .reverse()
      .map((place) => placeAbove(place, false)),
    // At the right edge the words stand at the left of their poles, and all is the other way round.
    ...onAxis.filter((place) => !fits(place)).map((place) => placeAbove(place, true)),
  ].filter((label) => label !== null);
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
