import { shortenText } from '#shared/texts/cut-text.js';
import type { TimelineMarker } from './markers.js';

export type MarkerPlace = { marker: TimelineMarker; x: number; y: number };

export type PlacedLabel = {
  marker: TimelineMarker;
  text: string;
  x: number;
  y: number;
  /** The words end at `x`, and do not begin there. */
  isLeft?: boolean;
  /** Leads from the dot to words that stand above or below it. */
  pole: { x: number; top: number; bottom: number } | null;
  /** The words only count these, which lie too close together for words of their own. */
  crowd?: readonly TimelineMarker[];
};

export type Box = { left: number; right: number; top: number; bottom: number };

type Room = {
  axisY: number;
  width: number;
  height: number;
  otherWords?: readonly Box[];
  /** How much larger than usual somebody has their text. */
  textScale?: number;
  /** Of a text in its usual size. */
  widthOf: (text: string) => number;
};

const LONGEST_TEXT = 36;
const LINE_HEIGHT = 20;
const DOT_ROOM = 9;
/** From the axis to the first row of words, above and below the years. */
const ABOVE = -24;
const BELOW = 52;
/** Further away, nobody would see to which dot the words belong. */
const MOST_ROWS = 5;
/** Between words and their pole or dot, and between the words of one row. */
const GAP = 4;
/** Dots that lie closer together are counted as one crowd. */
const CROWD_GAP = 60;
const EDGE = 4;
/** With more dots, words would only be seen by chance. */
const MOST_DOTS = 150;

/** Words beside the dots, as far as they cover neither each other nor a dot, a pole or `otherWords`. */
export function placeLabels(places: readonly MarkerPlace[], room: Room): PlacedLabel[] {
  if (places.length > MOST_DOTS) return [];
  const arranged = arrange(places, room, ({ number }) =>
    number % 2 === 0 ? [ABOVE, BELOW] : [BELOW, ABOVE],
  );
  if (countNamed(arranged) === places.length) return arranged;
  // Where the last years run towards those before, they get in each other's way less on a side of their own.
  const parted = arrange(places, room, ({ isAtEdge }) => [isAtEdge ? BELOW : ABOVE]);
  return countNamed(parted) > countNamed(arranged) ? parted : arranged;
}

function countNamed(labels: readonly PlacedLabel[]): number {
  return labels.filter(({ crowd }) => !crowd).length;
}

type Flag = { number: number; isAtEdge: boolean };

function arrange(
  places: readonly MarkerPlace[],
  { axisY, width, height, otherWords = [], textScale = 1, widthOf }: Room,
  rowsFor: (flag: Flag) => readonly number[],
): PlacedLabel[] {
  // Tall windows have room for rows that stand apart.
  const rowHeight = Math.min(Math.max(height / 16, LINE_HEIGHT), 30) * textScale;
  /** The places that dots and the words beside them have taken. */
  const taken = places.map(({ x, y }) => boxAround(x, y));
  const poles: Box[] = [];
  const measure = (content: string) => {
    const text = shortenText(content, LONGEST_TEXT);
    return { text, textWidth: widthOf(text) * textScale };
  };
  const boxOf = (left: number, textWidth: number, baseline: number): Box => ({
    left,
    right: left + textWidth,
    top: baseline - LINE_HEIGHT * textScale + 4,
    bottom: baseline + 3,
  });
  const isFree = (box: Box, others: readonly Box[]) => !others.some((other) => overlaps(box, other));
  const hasRoom = (words: Box) =>
    words.left >= EDGE &&
    words.right <= width - EDGE &&
    words.top >= 0 &&
    words.bottom <= height &&
    isFree(words, [...taken, ...otherWords]);

  /** Like a flag on its pole, as near to the axis as there is room. */
  function hoist(
    { marker, x, y }: MarkerPlace,
    words: string,
    { isLeft, firstRows, mayCross }: { isLeft: boolean; firstRows: readonly number[]; mayCross?: boolean },
  ): PlacedLabel | null {
    const { text, textWidth } = measure(words);
    const start = isLeft ? x - GAP - textWidth : x + GAP;
    for (let row = 0; row < MOST_ROWS; row++) {
      for (const firstRow of firstRows) {
        const baseline = y + firstRow + Math.sign(firstRow) * row * rowHeight;
        const box = boxOf(start, textWidth, baseline);
        const pole =
          firstRow < 0 ? { top: box.top, bottom: y - DOT_ROOM } : { top: y + DOT_ROOM, bottom: box.bottom };
        const poleBox = { left: x - 0.5, right: x + 0.5, ...pole };
        const isClear = mayCross || (isFree(poleBox, taken) && isFree(box, poles));
        if (!isClear || !hasRoom(box)) continue;
        poles.push(poleBox);
        taken.push({ ...box, left: box.left - GAP, right: box.right + GAP });
        return { marker, text, x: isLeft ? x - GAP : start, y: baseline, isLeft, pole: { x, ...pole } };
      }
    }
    return null;
  }

  function placeBeside({ marker, x, y }: MarkerPlace): PlacedLabel | null {
    const { text, textWidth } = measure(marker.content);
    const starts = [x + DOT_ROOM + GAP, x - DOT_ROOM - GAP - textWidth];
    const boxes = starts.map((start) => boxOf(start, textWidth, y + 4));
    const box = boxes.find(hasRoom);
    if (!box) return null;
    taken.push(box);
    return { marker, text, x: box.left, y: y + 4, pole: null };
  }

  const isAtEdge = ({ marker, x }: MarkerPlace) => x + GAP + measure(marker.content).textWidth > width - EDGE;
  const beside = places.filter(({ y }) => y !== axisY).map(placeBeside);
  const onAxis = places.filter(({ y }) => y === axisY).sort((a, b) => a.x - b.x);
  // The flags stand like stairs: the first one flies lowest, and each pole behind it rises above the words before it.
  const stairs = [...onAxis.filter((place) => !isAtEdge(place)).toReversed(), ...onAxis.filter(isAtEdge)];
  const hoisted = stairs.map((place, number) => {
    const isLeft = isAtEdge(place);
    return hoist(place, place.marker.content, { isLeft, firstRows: rowsFor({ number, isAtEdge: isLeft }) });
  });
  const wordless = new Set(stairs.filter((_, index) => !hoisted[index]));
  const crowds = groupCrowds(onAxis.filter((place) => wordless.has(place))).map((crowd) => {
    const words = `+${crowd.length} more`;
    const ways = [false, true].map((isLeft) => ({ isLeft, firstRows: [ABOVE, BELOW] }));
    // That there are more must be said, even across a pole.
    for (const way of [...ways, ...ways.map((each) => ({ ...each, mayCross: true }))]) {
      const label = hoist(crowd[0]!, words, way);
      if (label) return { ...label, crowd: crowd.map(({ marker }) => marker) };
    }
    return null;
  });
  return [...beside, ...hoisted, ...crowds].filter((label) => label !== null);
}

/** Puts together what lies too close for words of its own. The places come from the left to the right. */
function groupCrowds(places: readonly MarkerPlace[]): MarkerPlace[][] {
  const crowds: MarkerPlace[][] = [];
  for (const place of places) {
    const crowd = crowds.at(-1);
    if (crowd && place.x - crowd.at(-1)!.x < CROWD_GAP) crowd.push(place);
    else crowds.push([place]);
  }
  return crowds;
}

export function boxAround(x: number, y: number): Box {
  return { left: x - DOT_ROOM, right: x + DOT_ROOM, top: y - DOT_ROOM, bottom: y + DOT_ROOM };
}

export function overlaps(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
