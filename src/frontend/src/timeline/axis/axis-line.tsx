import { useMemo } from 'react';
import { formatMonthOf } from '../event-date.js';
import { axisTicks } from './ticks.js';
import { spanOf, type TimelineRange, YEAR_MS } from './time-window.js';

type AxisLineProps = {
  range: TimelineRange;
  width: number;
  y: number;
  toX: (time: number) => number;
  isInSight: (x: number) => boolean;
};

const TICK_LABEL = 24;
const LETTER_WIDTH = 7;

/** Where the years, months or days stand, which no other words may cover. */
export function tickLabelBoxes(range: TimelineRange, y: number, toX: (time: number) => number) {
  return axisTicks(range).flatMap(({ time, label }) => {
    if (!label) return [];
    const reach = (label.length * LETTER_WIDTH) / 2;
    return {
      left: toX(time) - reach,
      right: toX(time) + reach,
      top: y + TICK_LABEL - 12,
      bottom: y + TICK_LABEL + 4,
    };
  });
}

/** The line that everything stands on, with its years, months or days. */
export function AxisLine({ range, width, y, toX, isInSight }: AxisLineProps) {
  const ticks = useMemo(() => axisTicks(range), [range]);
  return (
    <g className="pointer-events-none">
      <line x2={width} y1={y} y2={y} className="stroke-line-strong" />
      {ticks.map(({ time, label }) => {
        const x = toX(time);
        const reach = label ? 8 : 4;
        return (
          isInSight(x) && (
            <g key={time}>
              <line
                x1={x}
                x2={x}
                y1={y - reach}
                y2={y + reach}
                className={label ? 'stroke-ink-faint' : 'stroke-line-strong'}
              />
              {label && (
                <text x={x} y={y + TICK_LABEL} textAnchor="middle" className="fill-ink-faint text-xs">
                  {label}
                </text>
              )}
            </g>
          )
        );
      })}
    </g>
  );
}

/** Says from when to when one sees, since the axis may show no year. */
export function RangeCaption({ range }: { range: TimelineRange }) {
  return (
    <p className="pointer-events-none absolute bottom-3 left-4 text-ink-faint text-xs">{nameRange(range)}</p>
  );
}

/** The room that the caption takes in the lower left corner. */
export function rangeCaptionBox(range: TimelineRange, height: number, textScale: number) {
  const right = 16 + nameRange(range).length * LETTER_WIDTH * textScale;
  return { left: 0, right, top: height - 12 - 16 * textScale, bottom: height };
}

/** Empty for a range of so many years that the axis names them. */
function nameRange(range: TimelineRange): string {
  if (spanOf(range) > 5 * YEAR_MS) return '';
  const [from, to] = [formatMonthOf(range.viewStart), formatMonthOf(range.viewEnd)];
  return from === to ? from : `${from} – ${to}`;
}
