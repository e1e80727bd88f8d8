/*
 * Checks both ways in which two texts count as the same event, an equal beginning and enough long
 * words in common, and that two different years rule out a match.
 */
import { expect, test } from 'vitest';
import { fuzzyMatchesExisting } from './fuzzy-match.js';

const BOAT = 'Bought a wooden sailing boat in Hull';
const JOB = 'Started as a designer of wooden boats at Northwind';

// The third case shares wooden, sailing, boat and bought, 4 of 5, since "hull," keeps its comma;
// the fourth shares 3 of 5, which is exactly the limit and so not enough.
test.each([
  ['the same words of another year', BOAT, '2019-05', false],
  ['the same words without a date', ` ${BOAT.toUpperCase()}`, null, true],
  ['four of five long words', 'In Hull, a wooden sailing boat was bought', '2020', true],
  ['three of five', 'Sold a wooden sailing boat in Cork', '2020', false],
  [
    'a long beginning',
    `${JOB.slice(0, 40)} Summer, quite unexpectedly, after months without work`,
    '2020',
    true,
  ],
])('%s', (_name, content, eventDate, isSame) => {
  const known = [BOAT, JOB].map((text) => ({ content: text, eventDate: '2020-01-01' }));
  expect(fuzzyMatchesExisting({ content, eventDate }, known)).toBe(isSame);
});
