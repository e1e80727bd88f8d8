import type { NodeData } from '#shared/graph/graph-records.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../graph/to-text.js';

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

/** What can be drawn of the data, which models and agents write. */
export function readChartEntries(chartData: unknown): ChartEntry[] {
  return listOf(chartData)
    .filter(isRecord)
    .map(({ label, value, color }) => ({
      label: toText(label ?? ''),
      value: typeof value === 'string' && value.trim() ? Number(value) : (value as number),
      color: textOf(color) || undefined,
    }))
    .filter(({ value }) => Number.isFinite(value));
}

export function chartColor({ color }: ChartEntry, index: number): string {
  return color && CSS.supports('color', color) ? color : CHART_COLORS[index % CHART_COLORS.length]!;
}
