import { shortenText } from '#shared/texts/cut-text.js';
import type { TimelineMarker } from './markers.js';

export type MarkerPlace = { marker: TimelineMarker; x: number; y: number };

type PlacedLabel = {
  marker: TimelineMarker;
  text: string;
  x: number;
  y: number;
  /** The words end at `x`, and do not begin there. */
  isLeft?: boolean;
  /** Leads from the dot to words that stand above or below it. It passes behind the words of others. */
  pole: { x: number; top: number; bottom: number } | null;
  /** The words only count these, which lie too close together for words of their own. */
  crowd?: readonly TimelineMarker[];
};

type Box = { left: number; right: number; top: number; bottom: number };

type Room = { axisY: number; width: number; height: number; otherWords?: readonly Box[] };

const LONGEST_TEXT = 36;
const LETTER_WIDTH = 6.8;
const LINE_HEIGHT = 20;
const DOT_ROOM = 9;
/** From the axis to the first row of words, above and below the years. */
const FIRST_ROWS = [-24, 52];
/** Further away, nobody would see to which dot the words belong. */
const MOST_ROWS = 5;
/** Between words and their pole or dot, and between the words of one row. */
const GAP = 4;
/** Dots that lie closer together are counted as one crowd. */
const CROWD_GAP = 60;
const EDGE = 4;
/** With more dots, words would only be seen by chance. */
const MOST_DOTS = 150;

/** Words beside the dots, as far as they cover neither each other nor a dot nor `otherWords`. */
export function placeLabels(places: readonly MarkerPlace[], room: Room): PlacedLabel[] {
  if (places.length > MOST_DOTS) return [];
  const { axisY, width, height, otherWords = [] } = room;
  // Tall windows have room for rows that stand apart.
  const rowHeight = Math.min(Math.max(height / 16, LINE_HEIGHT), 30);
  const dots = places.map(({ x, y }) => boxAround(x, y));
  const taken = [...dots, ...otherWords];
  const hasRoom = (words: Box) =>
    words.left >= EDGE &&
    words.right <= width - EDGE &&
    words.top >= 0 &&
    words.bottom <= height &&
    !taken.some((each) => overlaps(words, each));

  /** Like a flag on its pole, as near to the axis as there is room, and by turns above and below it. */
  function hoist(place: MarkerPlace, number: number): PlacedLabel | null {
    const isAtEdge = place.x + GAP + measure(place.marker.content).textWidth > width - EDGE;
    return hoistWords(place, number, { words: place.marker.content, isLeft: isAtEdge });
  }

  function hoistWords(
    { marker, x, y }: MarkerPlace,
    number: number,
    { words, isLeft }: { words: string; isLeft: boolean },
  ): PlacedLabel | null {
    const { text, textWidth } = measure(words);
    const start = isLeft ? x - GAP - textWidth : x + GAP;
    const firstRows = number % 2 === 0 ? FIRST_ROWS : FIRST_ROWS.toReversed();
    for (let row = 0; row < MOST_ROWS; row++) {
      for (const firstRow of firstRows) {
        const baseline = y + firstRow + Math.sign(firstRow) * row * rowHeight;
        const box = boxOf(start, textWidth, baseline);
        const pole =
          firstRow < 0 ? { top: box.top, bottom: y - DOT_ROOM } : { top: y + DOT_ROOM, bottom: box.bottom };
        // What shares a date hangs there.
        const isBarred = dots.some((dot) => overlaps(dot, { left: x - 0.5, right: x + 0.5, ...pole }));
        if (isBarred || !hasRoom(box)) continue;
        taken.push({ ...box, left: box.left - GAP, right: box.right + GAP });
        return { marker, text, x: isLeft ? x - GAP : start, y: baseline, isLeft, pole: { x, ...pole } };
      }
    }
    return null;
  }

  function placeBeside({ marker, x, y }: MarkerPlace): PlacedLabel | null {
    const { text, textWidth } = measure(marker.content);
    const starts = [x + DOT_ROOM + GAP, x - DOT_ROOM - GAP - textWidth];
    const start = starts.find((each) => hasRoom(boxOf(each, textWidth, y + 4)));
    if (start === undefined) return null;
    taken.push(boxOf(start, textWidth, y + 4));
    return { marker, text, x: start, y: y + 4, pole: null };
  }

  const onAxis = places.filter(({ y }) => y === axisY).sort((a, b) => a.x - b.x);
  const beside = places.filter(({ y }) => y !== axisY).map(placeBeside);
  const hoisted = onAxis.map(hoist);
  const crowds = groupCrowds(onAxis.filter((_, index) => !hoisted[index])).map((crowd, number) => {
    const words = `+${crowd.length} more`;
    // The words of others may fill one side.
    const label =
      hoistWords(crowd[0]!, number, { words, isLeft: false }) ??
      hoistWords(crowd[0]!, number, { words, isLeft: true });
    return label && { ...label, crowd: crowd.map(({ marker }) => marker) };
  });
  return [...beside, ...hoisted, ...crowds].filter((label) => label !== null);
}

/** From the left to the right. */
function groupCrowds(places: readonly MarkerPlace[]): MarkerPlace[][] {
  const crowds: MarkerPlace[][] = [];
  for (const place of places) {
    const crowd = crowds.at(-1);
    if (crowd && place.x - crowd.at(-1)!.x < CROWD_GAP) crowd.push(place);
    else crowds.push([place]);
  }
  return crowds;
}

function measure(content: string) {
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
