/*
 * Tests the parts of a chart that need no browser: the ticks of the axis, the names allowed in
 * pasted JSON and the reading of written numbers. Numbers are tested first one by one and then in
 * groups, because a group can settle what a single value leaves open.
 */
import { expect, test } from 'vitest';
import { createChartScale } from './chart-scale.js';
import { parseChartJson } from './parse-chart-json.js';
import { readNumbers } from './read-number.js';

// For 3 and 10 the range from 0 is 10, a quarter of it 2.5, and the next round step 5. Where all
// values are 0, a range of 1 is assumed, which gives a step of 0.5.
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
  // Where both are given, the short name wins.
  expect(parseChartJson(JSON.stringify({ chartType: 'pie', type: 'line', title: 'Huts', data }))).toEqual({
    ...chart,
    chartType: 'line',
  });
  expect(() => parseChartJson('{"data":{}}')).toThrow('data must be an array');
});

test.each([
  ['1,200', 1200],
  ['−5½ h', -5.5],
  ['¼', 0.25],
  ['2 ½ Mio. €', 2_500_000],
  ['½–¾', undefined],
  ['1,200,000.5', 1_200_000.5],
  ['1.200,50 €', 1200.5],
  ['1.200 EUR', 1200],
  ['-1.200', -1200],
  ['1.234 million', 1_234_000],
  ['$1.234M', 1_234_000],
  ['12.345 %', 12.345],
  ['1,5 Tsd.', 1500],
  ['1,5 Mio. €', 1_500_000],
  ['1.200 Mrd.', 1.2e12],
  ['0,125', 0.125],
  ['12,5 %', 12.5],
  ['1 200 km', 1200],
  ['−$90', -90],
  ['$1.5M', 1_500_000],
  ['5 m', 5],
  ['1e6', 1_000_000],
  ['10⁶ Zellen/mL', 1_000_000],
  ['-1.234 × 10³', -1234],
  ['5·10⁻³ m²', 0.005],
  ['5x10^3', 5000],
  ['2019³', 2019],
  ['n/a', undefined],
  ['2024-05-01', undefined],
  ['10-20', undefined],
  ['1:30', undefined],
  [' ', undefined],
  [null, undefined],
])('the value %j is drawn as %s', (value, number) => {
  // Alone in its list, a value has only its own sign, size and unit to go by.
  expect(readNumbers([value])).toEqual([number]);
});

// "12,5" makes the comma the decimal sign, so "1.200" beside it is 1200. Beside "0.875" or the
// number 2.5, "1.250" is 1.25 instead. With no such hint, as in the first group, the sign parts
// thousands.
test.each([
  [
    ['1.200', '950', '2.350'],
    [1200, 950, 2350],
  ],
  [
    ['1.200', '12,5'],
    [1200, 12.5],
  ],
  [
    ['1,250 kg', '0,875 kg'],
    [1.25, 0.875],
  ],
  [
    ['1.250', '0.875', '1,200'],
    [1.25, 0.875, 1200],
  ],
  [
    ['1.250', 2.5],
    [1.25, 2.5],
  ],
])('the values %j are read alike, as %j', (values, numbers) => expect(readNumbers(values)).toEqual(numbers));
