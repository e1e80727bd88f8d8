/*
 * Checks the sentence that the spend panel shows for several extents and cadences, from the
 * sources it names to the monthly sum.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { TrendScanSpendPanel } from './trend-scan-spend-panel.js';

/**
 * With the feed alone the 3 interests cost nothing; once the search is on they add 3 × 20 × $0.005
 * = $0.30 to the feed's $0.50.
 */
const FEED = { feedBasedScan: true, externalSearchEnabled: false, selectedInterestCount: 3 };
const BOTH = { ...FEED, externalSearchEnabled: true };
const HINT = ' Consider weekly cadence to cut spend ~5×.';

test.each([
  [FEED, 'weekly', '$0.50 in X API spend (feed up to $0.50). Weekly × 4 weeks = up to $2.00/month. Billed'],
  [FEED, 'daily', `Daily × 30 days = up to $15.00/month.${HINT} Billed`],
  [BOTH, 'daily', `$0.80 in X API spend (feed up to $0.50 + search 3 interests up to $0.30). Daily`],
  [{ ...BOTH, feedBasedScan: false, selectedInterestCount: 1 }, 'daily', '= up to $3.00/month. Billed'],
] as const)('%j, %s, costs "%s"', (extent, cadence, text) => {
  const markup = renderToStaticMarkup(<TrendScanSpendPanel extent={extent} cadence={cadence} />);
  // The amounts stand in tags of their own, which would otherwise break up the expected text.
  expect(markup.replace(/<[^>]+>/g, '')).toContain(text);
});
