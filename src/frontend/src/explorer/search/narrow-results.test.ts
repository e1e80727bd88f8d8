import { expect, test } from 'vitest';
import { narrowResults } from './narrow-results.js';

const RESULTS = [
  { type: 'conversation', tags: ['source:claude'] },
  { type: 'imported_claude_memory', tags: ['source:claude'] },
  { type: 'gemini_conversation', tags: ['source:gemini'] },
  { type: 'memo', tags: [] },
].map((record, place) => ({ ...record, id: `r${place}`, content: '' }));

test.each([
  ['', '', ['r0', 'r1', 'r2', 'r3']],
  ['conversation', '', ['r0', 'r1', 'r2']],
  ['conversation', 'claude', ['r0', 'r1']],
  // Other results have come since that was chosen.
  ['document', 'grok', ['r0', 'r1', 'r2', 'r3']],
])('of the kind %j and the source %j there are %j', (kind, source, ids) => {
  const { shown, kinds } = narrowResults(RESULTS, { kind, source });
  expect(shown.map(({ id }) => id)).toEqual(ids);
  expect(kinds).toEqual([
    { value: 'conversation', count: 3 },
    { value: 'memo', count: 1 },
  ]);
});
