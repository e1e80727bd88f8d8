import { shortenText } from '../../../../shared/cut-text.js';
import type { TimelineMarker } from './markers.js';

export type MarkerPlace = { marker: TimelineMarker; x: number; y: number };

export type PlacedLabel = { marker: TimelineMarker; text: string; x: number; y: number };

type Box = { left: number; right: number; top: number; bottom: number };

const LONGEST_TEXT = 28;
const LETTER_WIDTH = 6;
const LINE_HEIGHT = 14;
const DOT_ROOM = 9;
/** From the axis up to the words of the dots on it. */
const ROWS_ABOVE = [16, 31];
/** With more dots, words would only be seen by chance. */
const MOST_DOTS = 150;

/** Words beside the dots, as far as they cover neither each other nor a dot. */
export function placeLabels(places: readonly MarkerPlace[], axisY: number, width: number): PlacedLabel[] {
  if (places.length > MOST_DOTS) return [];
  const taken: Box[] = places.map(({ x, y }) => boxAround(x, y));
  return places.flatMap(({ marker, x, y }) => {
    const text = shortenText(marker.content, LONGEST_TEXT);
    const textWidth = text.length * LETTER_WIDTH;
    const baselines = y === axisY ? ROWS_ABOVE.map((rise) => y - rise) : [y + 4];
    const starts = y === axisY ? [x - 4, x + 4 - textWidth] : [x + 14, x - 14 - textWidth];
    for (const baseline of baselines) {
      for (const start of starts) {
        const box = {
          left: start,
          right: start + textWidth,
          top: baseline - LINE_HEIGHT + 3,
          bottom: baseline + 3,
        };
        const hasRoom =
          box.left >= 4 && box.right <= width - 4 && !taken.some((other) => overlaps(box, other));
        if (!hasRoom) continue;
        taken.push(box);
        return { marker, text, x: start, y: baseline };
      }
    }
    return [];
  });
}

function boxAround(x: number, y: number): Box {
  return { left: x - DOT_ROOM, right: x + DOT_ROOM, top: y - DOT_ROOM, bottom: y + DOT_ROOM };
}

function overlaps(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
