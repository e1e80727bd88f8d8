/*
 * Checks the selector on plain page objects at a fixed time, first the reasons to wait with their
 * exact wording, then one journal in which each lens finds a page.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '#shared/values/durations.js';
import { selectReflectionEntries } from './select-reflection-entries.js';

/**
 * The 2nd of May 2026 at three in the morning, local time; months count from 0.
 */
const NOW = new Date(2026, 4, 2, 3).getTime();
const at = (days: number) => new Date(NOW - days * DAY_MS).toISOString();

const entry = (id: string, days: number) => ({ id, createdAt: at(days) });
const reflection = (id: string, days: number, fields: object = {}) => ({
  ...entry(id, days),
  kind: 'reflection',
  ...fields,
});
/**
 * A higher place is slightly older, so `e1-0` is the newest of its batch.
 */
const entries = (count: number, days: number) =>
  Array.from({ length: count }, (_, place) => entry(`e${days}-${place}`, days + place / 100));

// The undated page is not counted, hence 9/10. In the last case the interval is over, but only
// four pages are newer than the reflection.
test.each([
  ['journal too small (9/10 entries)', [...entries(9, 1), { id: 'undated' }]],
  ['last reflection 6.9d ago (interval 7d)', [...entries(20, 1), reflection('r', 6.9)]],
  ['only 4/5 new entries since last reflection', [...entries(4, 1), ...entries(9, 20), reflection('r', 8)]],
])('waits: %s', (skip, pages) => {
  expect(selectReflectionEntries(pages, NOW)).toEqual({ skip });
});

// `read` is the oldest page but `echo` has read it, so the next three are taken. `older` falls on
// the 3rd of March and would be an anniversary too, had it not been picked already. `deep` is too
// deep for an echo.
test('reads what was never read, one earlier reflection, this day of other months, and the latest', () => {
  const pages = [
    ...entries(6, 1),
    entry('oldest', 70),
    entry('read', 300),
    // The 30th of March, three days from the 2nd where months meet.
    { id: 'anniversary', createdAt: new Date(2026, 2, 30, 12).toISOString() },
    entry('older', 60),
    entry('old', 50),
    reflection('echo', 30, { readPageIds: ['read'] }),
    reflection('deep', 40, { depth: 2 }),
    // Written by a clock that was wrong.
    reflection('future', -300, { readPageIds: ['echo-of-nothing'] }),
  ];
  const decision = selectReflectionEntries(pages, NOW);
  if ('skip' in decision) throw new Error(decision.skip);
  // `echo` has no depth of its own and counts as 1, so a reflection that reads it gets 2.
  expect(decision.newDepth).toBe(2);
  expect(decision.selected.map(({ page, lens }) => [page.id, lens])).toEqual([
    ['oldest', 'oldest-unreflected'],
    ['older', 'oldest-unreflected'],
    ['old', 'oldest-unreflected'],
    ['echo', 'echo'],
    ['anniversary', 'anniversary'],
    ['e1-0', 'recent'],
  ]);
});
