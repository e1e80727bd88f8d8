import { expect, test } from 'vitest';
import { sumUsageClass, usageFeatureClass, usageFeatureLabel } from './usage-features.js';
import { formatCost, formatQuota, formatUsageTokens } from './usage-formats.js';

test.each([
  [formatCost(0), '$0.00'],
  [formatCost(0.00002), '<$0.0001'],
  [formatCost(0.0099), '$0.0099'],
  [formatCost(0.1234), '$0.123'],
  [formatCost(1), '$1.00'],
  [formatCost(12.345), '$12.35'],
  [formatCost(Number.POSITIVE_INFINITY), '$0.00'],
  [formatUsageTokens(999), '999'],
  [formatUsageTokens(999_999), '1000.0k'],
  [formatUsageTokens(2_345_678), '2.35M'],
  [formatQuota(1200, 'tavily'), '1.2k credits'],
  [formatQuota(5, 'semrush'), '5 API units'],
  [formatQuota(2_500_000, 'other'), '2.50M units'],
  [usageFeatureClass('claude-chat'), 'interactive'],
  [usageFeatureClass('memo-generation'), 'background'],
  [usageFeatureClass('keystone-mining'), 'background'],
  [usageFeatureClass('daily-insight'), 'interactive'],
  [usageFeatureClass('manual-memo'), 'interactive'],
  [usageFeatureClass('content-writing-draft'), 'interactive'],
  [usageFeatureClass('lumora-chat-legacy'), 'background'],
  [usageFeatureLabel('lumora-chat-legacy'), 'lumora-chat-legacy'],
  [usageFeatureClass(null), 'unlabeled'],
])('%s is shown as %s', (shown, expected) => {
  expect(shown).toBe(expected);
});

test('a digest that was started by hand is no automatic work', () => {
  const rows = [
    { key: 'consolidation-memo', calls: 5, cost: 5, byHand: { calls: 2, cost: 3 } },
    { key: 'claude-chat', calls: 1, cost: 1 },
  ];
  expect(sumUsageClass(rows, 'interactive')).toEqual({ calls: 3, cost: 4 });
  expect(sumUsageClass(rows, 'background')).toEqual({ calls: 3, cost: 2 });
});
