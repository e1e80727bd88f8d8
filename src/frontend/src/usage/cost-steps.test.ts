import { expect, test } from 'vitest';
import { listCostSteps } from './cost-steps.js';

const NOW = new Date(2026, 4, 12, 0, 30).getTime();
const day = (day: string, cost: number) => ({ day, cost, calls: 1 });

test.each([
  ['7d', [day('2026-05-06', 1), day('2026-05-12', 2)], [1, 0, 0, 0, 0, 0, 2]],
  // These began at half past midnight of the eighth day.
  ['7d', [day('2026-05-05', 4), day('2026-05-12', 2)], [4, 0, 0, 0, 0, 0, 0, 2]],
  ['all', [day('2026-05-10', 1)], [1, 0, 0]],
  // Too many days to point at are told by months, also those that cost nothing.
  [
    'all',
    [day('2026-01-31', 1), day('2026-03-01', 2), day('2026-03-31', 3), day('2026-05-12', 4)],
    [1, 0, 5, 0, 4],
  ],
  ['all', [], []],
] as const)('the chart of %s shows %j as %j', (period, days, costs) => {
  expect(listCostSteps(days, period, NOW).map(({ cost }) => cost)).toEqual(costs);
});
