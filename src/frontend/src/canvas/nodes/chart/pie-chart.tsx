/*
 * Draws the entries as slices of a circle, with names and percentages beside them. d3 turns the
 * values into angles, from which both the slices and the places of the labels follow.
 */
import { arc, type PieArcDatum, pie } from 'd3-shape';
import { type ChartEntry, chartColor } from './chart-data.js';
import { CHART_HEIGHT, type ChartDrawingProps, shortenLabel } from './chart-drawing.js';

const RADIUS = 70;
const LABEL_RADIUS = 80;
const LETTER_WIDTH = 5.5;
const LINE_HEIGHT = 12;

type Slice = PieArcDatum<ChartEntry>;
type Label = { slice: Slice; x: number; y: number };

/** The entries as shares of their sum. */
export function PieChart({ entries, width, onHover }: ChartDrawingProps) {
  // Without `sort(null)` d3 would lay the largest slice first; so they go round in the order of
  // the entries. Values below 0 count as 0 and get no angle.
  const slices = pie<ChartEntry>()
    .value(({ value }) => Math.max(0, value))
    .sort(null)(entries);
  const sum = slices.reduce((sum, { value }) => sum + value, 0);
  // Shares of 0 would be a division by 0.
  if (sum === 0) {
    return (
      <p className="py-8 text-center text-ink-faint text-xs">No value is above 0, so there are no shares.</p>
    );
  }
  const drawSlice = arc<Slice>().innerRadius(0).outerRadius(RADIUS);
  // The room between the label's start and the edge, less five characters for " 100%". A width of
  // 320 leaves 80 pixels, 14 letters, and so 9 for the name.
  const labelLength = Math.floor((width / 2 - LABEL_RADIUS) / LETTER_WIDTH) - 5;
  return (
    <svg aria-hidden width={width} height={CHART_HEIGHT} className="overflow-visible text-[10px]">
      <g transform={`translate(${width / 2},${CHART_HEIGHT / 2})`}>
        {slices.map((slice, index) => (
          <path
            key={slice.index}
            d={drawSlice(slice) ?? ''}
            fill={chartColor(slice.data, index)}
            onPointerEnter={() => onHover(index)}
            onPointerLeave={() => onHover(null)}
            className="stroke-panel"
          />
        ))}
        {placeLabels(slices).map(({ slice, x, y }) => (
          <text
            key={slice.index}
            x={x}
            y={y}
            dy="0.32em"
            textAnchor={x < 0 ? 'end' : 'start'}
            className="fill-ink-soft"
          >
            {shortenLabel(slice.data.label, labelLength)} {Math.round((slice.value / sum) * 100)}%
          </text>
        ))}
      </g>
    </svg>
  );
}

/** Beside the slices, the largest first. Where one would lie on another, only the pointer tells of its slice. */
function placeLabels(slices: Slice[]): Label[] {
  const placed: Label[] = [];
  // Works on a sorted copy, so that `slices` keeps the order on which the indexes for colour and
  // pointer rest.
  for (const slice of slices.toSorted((a, b) => b.value - a.value)) {
    // d3 measures angles clockwise from the top, so x is the sine and y the negative cosine. A
    // slice from 0 to 90 degrees has its label at 45, about 57 pixels right and 57 up.
    const angle = (slice.startAngle + slice.endAngle) / 2;
    const label = { slice, x: Math.sin(angle) * LABEL_RADIUS, y: -Math.cos(angle) * LABEL_RADIUS };
    // Labels on different sides run away from each other and cannot meet; on the same side they
    // need 12 pixels between them.
    const isFree = placed.every(({ x, y }) => x < 0 !== label.x < 0 || Math.abs(y - label.y) >= LINE_HEIGHT);
    if (slice.value > 0 && isFree) placed.push(label);
  }
  return placed;
}
