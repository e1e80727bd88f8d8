/*
 * Compares what parseTweetUrl reads from links with the expected account and number.
 */
import { expect, test } from 'vitest';
import { parseTweetUrl } from './tweet-drafts.js';

const ada = { username: 'ada_1', tweetId: '123' };

// The pattern is anchored, so a tweet link within another address's query gives null.
test.each([
  [' https://x.com/ada_1/status/123?s=20 ', ada],
  ['HTTP://WWW.Twitter.com/ada_1/status/123', ada],
  ['https://x.com/ada_1', null],
  ['https://example.com/?u=https://x.com/ada_1/status/123', null],
  [null, null],
])('%s leads to the tweet %j', (link, tweet) => {
  expect(parseTweetUrl(link)).toEqual(tweet);
});
