/*
 * Turns the unknown value in a node's `chartData` into entries that can be drawn, and gives each
 * entry its colour. The colour is only checked when it is drawn, because that needs the browser's
 * `CSS`.
 */
import type { NodeData } from '#shared/graph/graph-records.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../graph/to-text.js';
import { readNumbers } from './read-number.js';

export type ChartData = NodeData & {
  /** Drawn as bars when it is none of the `CHART_TYPES`. */
  chartType?: string;
  chartTitle?: string;
  chartData?: unknown;
  dataSource?: string;
};

export type ChartEntry = { label: string; value: number; color?: string };

export const CHART_TYPES = ['bar', 'line', 'area', 'pie'] as const;

const CHART_COLORS = [
  '#E879F9',
  '#A78BFA',
  '#60A5FA',
  '#34D399',
  '#FBBF24',
  '#F87171',
  '#FB923C',
  '#38BDF8',
  '#4ADE80',
  '#F472B6',
];

/** What can be drawn of the data, which people, models and agents write, and in words what cannot. */
export function readChart(chartData: unknown): { entries: ChartEntry[]; leftOut: string[] } {
  const entries: ChartEntry[] = [];
  const leftOut: string[] = [];
  const written = listOf(chartData);
  // All values are read in one call, as the way one is written can settle what another means.
  // Entries that are no records keep their place as undefined, so that `numbers[index]` fits.
  const numbers = readNumbers(written.map((entry) => (isRecord(entry) ? entry.value : undefined)));
  for (const [index, entry] of written.entries()) {
    const { label, value, color } = isRecord(entry) ? entry : { value: entry };
    const name = toText(label ?? '');
    const number = numbers[index];
    if (isRecord(entry) && number !== undefined) {
      entries.push({ label: name, value: number, color: textOf(color) || undefined });
    } else leftOut.push([name, toText(value) || 'no value'].filter(Boolean).join(': '));
  }
  return { entries, leftOut };
}

export function chartColor({ color }: ChartEntry, index: number): string {
  // A colour that the browser does not know gives way to the palette, which starts again after its
  // end: index 10 has the colour of index 0.
  return color && CSS.supports('color', color) ? color : CHART_COLORS[index % CHART_COLORS.length]!;
}
