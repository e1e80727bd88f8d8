/*
 * Draws the entries as bars, a line or an area in an SVG of fixed height. `createChartScale` gives
 * the ticks and says how far up a value stands, and every entry gets a column of equal width. The
 * middle of that column and the height of the value make one point, which the bar, the curve and
 * the circle all share. The pointer is caught by column, and the entry's index goes out through
 * `onHover`.
 */
import { area, curveMonotoneX, line } from 'd3-shape';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { chartColor } from './chart-data.js';
import { CHART_HEIGHT, type ChartDrawingProps, shortenLabel } from './chart-drawing.js';
import { createChartScale } from './chart-scale.js';

const LEFT = 30;
const RIGHT = 10;
const TOP = 5;
const BOTTOM = 20;
/** What a name below the axis needs at least, in pixels. */
const LABEL_ROOM = 44;
/**
 * An estimate, as the text is not measured before it is cut.
 */
const LETTER_WIDTH = 6;
const WIDEST_BAR = 60;

const { accent, accentSubtle } = NODE_KIND_THEME.chart;
const SHORT_NUMBER = new Intl.NumberFormat(undefined, { notation: 'compact' });

/** Bars, a line or an area over the names of the entries. */
export function AxisChart({ entries, width, onHover, chartType }: ChartDrawingProps & { chartType: string }) {
  const scale = createChartScale(entries.map(({ value }) => value));
  const bottom = CHART_HEIGHT - BOTTOM;
  // In SVG y grows downwards, so a higher value gets a smaller y: a place of 0 is at 160, a place
  // of 1 at 5. The scale holds 0, so `y(0)` is a base inside the drawing.
  const y = (value: number) => bottom - scale.place(value) * (bottom - TOP);
  const column = (width - LEFT - RIGHT) / entries.length;
  const middle = (index: number) => LEFT + (index + 0.5) * column;
  const points = entries.map(({ value }, index): [number, number] => [middle(index), y(value)]);
  // Narrow columns share their room for names: at 20 pixels each, only every third entry is named,
  // with 60 pixels or 10 letters for it.
  const labelStep = Math.ceil(LABEL_ROOM / column);
  const labelLength = Math.floor((column * labelStep) / LETTER_WIDTH);
  const isCurve = chartType === 'line' || chartType === 'area';

  return (
    <svg aria-hidden width={width} height={CHART_HEIGHT} className="overflow-visible text-[10px]">
      {scale.ticks.map((tick) => (
        <g key={tick}>
          <line x1={LEFT} x2={width - RIGHT} y1={y(tick)} y2={y(tick)} className="stroke-line" />
          <text x={LEFT - 5} y={y(tick)} dy="0.32em" textAnchor="end" className="fill-ink-faint">
            {SHORT_NUMBER.format(tick)}
          </text>
        </g>
      ))}
      {chartType === 'area' && (
        <path d={area().y0(y(0)).curve(curveMonotoneX)(points) ?? ''} fill={accentSubtle} />
      )}
      {isCurve && (
        <path d={line().curve(curveMonotoneX)(points) ?? ''} fill="none" stroke={accent} strokeWidth={2} />
      )}
      {entries.map((entry, index) => {
        const [x, top] = points[index]!;
        const barWidth = Math.min(column * 0.8, WIDEST_BAR);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: entries never move, and may repeat
          <g key={index} onPointerEnter={() => onHover(index)}>
            {/* The whole column answers to the pointer, also above a small value. */}
            <rect x={x - column / 2} y={TOP} width={column} height={bottom - TOP} fill="transparent" />
            {!isCurve && <path d={barPath(x, barWidth, y(0), top)} fill={chartColor(entry, index)} />}
            {chartType === 'line' && <circle cx={x} cy={top} r={3} fill={accent} />}
            {index % labelStep === 0 && (
              <text x={x} y={CHART_HEIGHT - 5} textAnchor="middle" className="fill-ink-faint">
                {shortenLabel(entry.label, labelLength)}
              </text>
            )}
          </g>
        );
      })}
    </svg>
  );
}

/** With round corners where the bar ends, which is below the axis for a negative value. */
function barPath(middle: number, width: number, base: number, end: number): string {
  const height = Math.abs(base - end);
  // The corners may not be larger than the bar, or the path would cross itself; a value of 0 has
  // no height and so no corners.
  const radius = Math.min(3, height, width / 2);
  // Points from the end back to the base. With the base at 160 and the end at 100, the sides stop
  // at 103; a bar down from 100 to 140 has them stop at 137.
  const inwards = end < base ? radius : -radius;
  const left = middle - width / 2;
  const right = middle + width / 2;
  return [
    `M${left},${base}V${end + inwards}`,
    `Q${left},${end} ${left + radius},${end}H${right - radius}`,
    `Q${right},${end} ${right},${end + inwards}V${base}Z`,
  ].join('');
}
