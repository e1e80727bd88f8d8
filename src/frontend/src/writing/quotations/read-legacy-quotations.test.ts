/*
 * Feeds free text to readLegacyQuotations and compares the list of quotations found, one case for
 * each way of reading and its limits.
 */
import { expect, test } from 'vitest';
import { readLegacyQuotations } from './read-legacy-quotations.js';

// "Too short" has 9 characters, one below the least of 10, and an answer given twice comes back
// once. The interview wins over the other readings when it yields anything.
test.each([
  [
    'Q1: Why now?\r\nA: “The sea is rising.”\r\nQ2: And then?\r\nA (Ines, CEO):\r\nWe build higher.',
    ['The sea is rising.', 'We build higher.'],
  ],
  ['A: Said it twice.\nA: Said it twice.\nA: Too short', ['Said it twice.']],
  ['A: He called it "the long wait"', ['He called it "the long wait"']],
  ['A:\n\nQ2: Left without an answer?\nA: This one was answered.', ['This one was answered.']],
  ['She said “we begin\ntomorrow”, and „nobody sleeps”.', ['we begin\ntomorrow', 'nobody sleeps']],
  [
    'All quotes below are approved.\n\nQ: What changed?\n\nNothing at all changed.\n\nAll quotations count.',
    ['Nothing at all changed.', 'All quotations count.'],
  ],
  ['Short.', []],
])('%j', (text, quotations) => expect(readLegacyQuotations(text)).toEqual(quotations));
