/*
 * Checks the headline and details that chat counts are turned into, for new, partly known and
 * left-out content.
 */
import { expect, test } from 'vitest';
import { type ChatCounts, describeChats } from './outcome.js';

test.each<[ChatCounts, string, string[]]>([
  [{ imported: 20, skippedDuplicates: 0, conversations: 4 }, '20 new messages from 4 conversations', []],
  // Most of these conversations are as they were.
  [
    { imported: 16, skippedDuplicates: 1, conversations: 3634 },
    '16 new messages',
    ['1 message is known from an earlier import.'],
  ],
  [
    { imported: 2, conversations: 1, leftOut: { remembered: { count: 3 } } },
    '2 new messages from 1 conversation',
    ['3 parts of what ChatGPT remembered of you did not come along. Look in the original.'],
  ],
])('%j is told as %j', (counts, headline, details) => {
  // Lists within toMatchObject must agree in length too, so a surplus detail fails the test, while
  // problems and hasFailed are not compared.
  expect(describeChats(counts, [], { service: 'ChatGPT', isStopped: false })).toMatchObject({
    headline,
    details,
  });
});
