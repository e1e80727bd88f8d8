import { expect, test } from 'vitest';
import { rankResults } from './rank-results.js';

const LONG = 'and nothing else of note was said that day, or at least nobody wrote it down for later.';

/** From best to worst for "tide at the pier". */
const RANKED = [
  { type: 'memo', content: `The tide at the pier ${LONG}` },
  { type: 'chat', content: `The tide at the pier ${LONG}` },
  { type: 'other', content: `The tide at the pier ${LONG}` },
  { type: 'other', content: `On the pier the tide ${LONG}` },
  { type: 'other', content: `Of the pier ${LONG} ${LONG}` },
  { type: 'other', content: 'The pier is of wood.' },
  { type: 'other', content: 'Hello from the pier!' },
];

test('the very words come first, then what holds most of them; short and empty talk comes last', () => {
  expect(rankResults([...RANKED].reverse(), ' Tide at the PIER ')).toEqual(RANKED);
});

test('records of equal rank stay as the server sent them', () => {
  const records = ['b', 'a', 'c'].map((id) => ({ id, type: 'note', content: `An ox ${LONG}` }));
  expect(rankResults(records, 'of it')).toEqual(records);
});

test('what was said shows once, though it is stored with its answer and by itself', () => {
  const timestamp = '2026-04-05T12:00:00Z';
  const whole = {
    type: 'conversation',
    timestamp,
    content: 'User: When is low tide?\n\nAssistant: At five.',
  };
  const part = { type: 'chat', timestamp, content: 'When is low tide?' };
  const later = { ...part, timestamp: '2026-04-06T12:00:00Z' };
  expect(rankResults([part, whole, later], 'tide')).toEqual([whole, later]);
});
