import { expect, test } from 'vitest';
import { createChartScale } from './chart-scale.js';
import { parseChartJson } from './parse-chart-json.js';

test.each([
  [
    [3, 10],
    [0, 5, 10],
  ],
  [
    [0.05, 0.3],
    [0, 0.1, 0.2, 0.3],
  ],
  [
    [-40, 25],
    [-40, -20, 0, 20, 40],
  ],
  [
    [0, 0],
    [0, 0.5],
  ],
])('the axis of %j', (values, ticks) => {
  const scale = createChartScale(values);
  expect(scale.ticks).toEqual(ticks);
  expect(scale.place(ticks[0]!)).toBeCloseTo(0);
  expect(scale.place(ticks.at(-1)!)).toBeCloseTo(1);
});

test('pasted charts may use the short names or the long ones', () => {
  const data = [{ label: 'A', value: 10 }];
  const chart = { chartTitle: 'Huts', chartData: data, dataSource: 'custom' };
  expect(parseChartJson(JSON.stringify({ chartType: 'pie', chartTitle: 'Huts', chartData: data }))).toEqual({
    ...chart,
    chartType: 'pie',
  });
  expect(parseChartJson(JSON.stringify({ chartType: 'pie', type: 'line', title: 'Huts', data }))).toEqual({
    ...chart,
    chartType: 'line',
  });
  expect(() => parseChartJson('{"data":{}}')).toThrow('data must be an array');
});
