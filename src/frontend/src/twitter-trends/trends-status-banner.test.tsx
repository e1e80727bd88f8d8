/*
 * Checks which message the banner chooses for a status, and the cost that it states when a scan
 * can run.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { TrendsStatusBanner } from './trends-status-banner.js';

/**
 * A status with which a scan can run: each row below overrides only the fields that its case is
 * about.
 */
const STATUS = {
  connected: true,
  username: 'anna',
  interestCount: 4,
  selectedInterestCount: 4,
  includedInterestIds: null,
  feedBasedScan: true,
  externalSearchEnabled: false,
};

// The row with an empty list of ids shows that the wording depends on null and not on the counts:
// 4 of 4 are selected, yet the banner does not say "all".
test.each([
  [{ connected: false }, 'Twitter is not connected.'],
  [{ interestCount: 0 }, 'No interests yet.'],
  [{ interestCount: 1, selectedInterestCount: 0 }, 'You have 1 interest but none are selected'],
  [{}, '@anna · 4 interests (all) · each scan: up to ~$0.50 in X API spend'],
  [{ includedInterestIds: [] }, '4 of 4 interests selected'],
  [{ feedBasedScan: false, externalSearchEnabled: true, selectedInterestCount: 3 }, 'up to ~$0.30 in'],
  [{ feedBasedScan: false }, 'up to ~$0 in'],
])('with %j it says "%s"', (change, text) => {
  const markup = renderToStaticMarkup(<TrendsStatusBanner status={{ ...STATUS, ...change }} />);
  expect(markup.replace(/<[^>]+>/g, '')).toContain(text);
});
