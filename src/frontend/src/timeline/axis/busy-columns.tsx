import { classNames } from '#lib/ui/class-names.js';
import { countOf } from '#lib/words/count-of.js';
import type { BusyPeriod } from './busy-periods.js';
import { TIMELINE_EVENT_COLOR } from './markers.js';
import { type Box, boxAround, type MarkerPlace, overlaps } from './place-labels.js';

/** A busy period as it stands on the axis. */
type BusyColumn = BusyPeriod & {
  left: number;
  right: number;
  top: number;
  /** Its name and the number of its events, as far as it has room for them. */
  lines: readonly string[];
  /** Where they stand. */
  words: Box;
};

type Room = {
  axisY: number;
  width: number;
  textScale: number;
  toX: (time: number) => number;
  /** The words keep off these dots, which stand above the axis too. */
  dots: readonly MarkerPlace[];
};

const LEAST_HEIGHT = 4;
const HIGHEST_SHARE = 0.55;
const LINE_HEIGHT = 14;
const LETTER_WIDTH = 6.5;
const GAP = 2;

/** The highest column stands for most events, the others are as high in proportion. Gives those in sight. */
export function placeColumns(periods: readonly BusyPeriod[], room: Room): BusyColumn[] {
  const { axisY, width, textScale, toX, dots } = room;
  const most = Math.max(...periods.map(({ markers }) => markers.length));
  const lowestFirst = dots.toSorted((a, b) => b.y - a.y);
  return periods.flatMap((period) => {
    const left = Math.max(toX(period.start) + GAP / 2, 0);
    const right = Math.min(toX(period.end) - GAP / 2, width);
    if (left >= right) return [];
    const height = (period.markers.length / most) * HIGHEST_SHARE * axisY;
    const top = axisY - Math.max(height, LEAST_HEIGHT);
    const middle = (left + right) / 2;
    const widthOf = (line: string) => line.length * LETTER_WIDTH * textScale;
    const count = period.markers.length.toLocaleString('en-US');
    const lines = [period.name, count].filter((line) => widthOf(line) <= right - left);
    const reach = Math.max(...lines.map(widthOf), 0) / 2;
    const lineHeights = lines.length * LINE_HEIGHT * textScale;
    const boxAbove = (bottom: number): Box => ({
      left: middle - reach,
      right: middle + reach,
      top: bottom - lineHeights,
      bottom,
    });
    let words = boxAbove(top - 3);
    for (const { x, y } of lowestFirst) {
      const dot = boxAround(x, y);
      if (overlaps(words, dot)) words = boxAbove(dot.top);
    }
    return { ...period, left, right, top, lines, words };
  });
}

type BusyColumnsProps = {
  columns: readonly BusyColumn[];
  axisY: number;
  onApproach: (start: number, end: number) => void;
};

/** How much happened where there is too much for dots. A click leads there. */
export function BusyColumns({ columns, axisY, onApproach }: BusyColumnsProps) {
  return columns.map(({ start, end, name, markers, left, right, top, lines, words }) => {
    const box = { x: left, width: right - left };
    const lineHeight = (words.bottom - words.top) / lines.length;
    return (
      <g key={start} aria-hidden className="group cursor-pointer" onClick={() => onApproach(start, end)}>
        <title>{`${name}: ${countOf(markers.length, 'event')}`}</title>
        <rect {...box} y={words.top} height={axisY - words.top} fill="none" pointerEvents="all" />
        <g fill={TIMELINE_EVENT_COLOR}>
          <rect {...box} y={top} height={axisY - top} className="opacity-20 group-hover:opacity-35" />
          <rect {...box} y={top} height={2} />
        </g>
        {lines.map((line, index) => (
          <text
            key={line}
            x={(left + right) / 2}
            y={words.top + (index + 1) * lineHeight - 2}
            textAnchor="middle"
            className={classNames('text-xs', line === name ? 'fill-ink-faint' : 'fill-ink')}
          >
            {line}
          </text>
        ))}
      </g>
    );
  });
}
