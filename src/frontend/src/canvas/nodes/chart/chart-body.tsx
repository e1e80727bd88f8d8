/*
 * Picks the drawing for a chart and shows a tip for the entry under the pointer. Nothing is drawn
 * until the width is known. The drawing reports an index through `onHover`, while the surrounding
 * element follows the pointer, and both together place the tip.
 */
import { type PointerEvent, useState } from 'react';
import { AxisChart } from './axis-chart.js';
import type { ChartEntry } from './chart-data.js';
import { CHART_HEIGHT } from './chart-drawing.js';
import { PieChart } from './pie-chart.js';
import { useWidth } from './use-width.js';

export function ChartBody({ entries, chartType }: { entries: ChartEntry[]; chartType: string }) {
  const [width, ref] = useWidth();
  const [pointer, setPointer] = useState({ x: 0, y: 0 });
  const [hoveredIndex, setHoveredIndex] = useState<number | null>(null);
  // When the entries have become fewer, an old index finds nothing and the tip goes.
  const hovered = hoveredIndex === null ? undefined : entries[hoveredIndex];

  /** The canvas may be zoomed, and the tip with it. */
  function follow({ clientX, clientY, currentTarget }: PointerEvent): void {
    const box = currentTarget.getBoundingClientRect();
    // The box is measured as it is on screen: 600 pixels for a width of 300 is a zoom of 2, and a
    // pointer 100 pixels in belongs at x 50. While both are 0 the division gives NaN, and 1 is
    // used.
    const zoom = box.width / width || 1;
    setPointer({ x: (clientX - box.left) / zoom, y: (clientY - box.top) / zoom });
  }

  const drawing = { entries, width, onHover: setHoveredIndex };
  return (
    <div
      ref={ref}
      role="img"
      aria-label={entries.map(describeEntry).join(', ')}
      onPointerMove={follow}
      onPointerLeave={() => setHoveredIndex(null)}
      className="relative"
      style={{ height: CHART_HEIGHT }}
    >
      {width > 0 &&
        (chartType === 'pie' ? <PieChart {...drawing} /> : <AxisChart {...drawing} chartType={chartType} />)}
      {hovered && (
        <p
          className="pointer-events-none absolute z-10 max-w-50 -translate-x-1/2 -translate-y-full truncate rounded-md border border-line-strong bg-raised px-2 py-1 text-xs"
          style={{ left: Math.min(Math.max(pointer.x, 60), width - 60), top: pointer.y - 8 }}
        >
          {describeEntry(hovered)}
        </p>
      )}
    </div>
  );
}

export function describeEntry({ label, value }: ChartEntry): string {
  return `${label}: ${value.toLocaleString()}`;
}
