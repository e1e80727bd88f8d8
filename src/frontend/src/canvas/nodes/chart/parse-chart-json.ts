import { recordOf } from '#shared/values/unknown-values.js';
import type { ChartData } from './chart-data.js';

/** A chart as models write it, under the short or the long names; throws words for the user. */
export function parseChartJson(text: string): ChartData {
  const chart = recordOf(JSON.parse(text.trim()));
  const chartData = chart.data || chart.chartData || [];
  if (!Array.isArray(chartData)) throw new Error('data must be an array');
  return {
    chartType: String(chart.type || chart.chartType || 'bar'),
    chartTitle: String(chart.title || chart.chartTitle || 'Chart'),
    chartData,
    dataSource: 'custom',
  };
}
