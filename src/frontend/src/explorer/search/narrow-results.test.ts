/*
 * Checks how results are narrowed to a kind and a source, and how the choices are counted. The
 * same four records serve throughout: three count as conversations although their types differ,
 * and one is a memo. The first test knows of no further results, the second adds counts of what is
 * not shown yet.
 */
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
  const { shown, kinds } = narrowResults(RESULTS, { kind, source }, []);
  expect(shown.map(({ id }) => id)).toEqual(ids);
  // The same for each row, because kinds are counted before anything is narrowed.
  expect(kinds).toEqual([
    { value: 'conversation', count: 3 },
    { value: 'memo', count: 1 },
  ]);
});

test('what is not shown yet counts as well, and can be chosen', () => {
  const left = [
    { kind: 'memo', source: 'other', count: 2950 },
    { kind: 'conversation', source: 'claude', count: 7 },
    { kind: 'conversation', source: 'grok', count: 40 },
    { kind: 'document', source: 'other', count: 5 },
  ];
  const all = narrowResults(RESULTS, { kind: '', source: '' }, left);
  // 2950 + 7 + 40 + 5 = 3002, as nothing is narrowed.
  expect(all).toMatchObject({ leftCount: 3002, shown: RESULTS });
  // Shown and left are added up: 1 + 2950 memos, 3 + 7 + 40 conversations, and documents from
  // `left` alone.
  expect(all.kinds).toEqual([
    { value: 'memo', count: 2951 },
    { value: 'conversation', count: 50 },
    { value: 'document', count: 5 },
  ]);
  const claude = narrowResults(RESULTS, { kind: 'conversation', source: 'claude' }, left);
  expect(claude).toMatchObject({ leftCount: 7, kind: 'conversation', source: 'claude' });
  // The chosen source does not narrow the sources themselves: grok leads with 40 over claude with
  // 2 + 7 = 9.
  expect(claude.sources[0]).toEqual({ value: 'grok', count: 40 });
  // Documents occur in `left`, so the choice holds and shows nothing, instead of falling back to
  // all.
  expect(narrowResults(RESULTS, { kind: 'document', source: '' }, left).shown).toEqual([]);
  // Before it is counted, nothing claims to be all there is.
  expect(narrowResults(RESULTS, { kind: '', source: '' }, undefined).kinds[0]).toEqual({
    value: 'conversation',
  });
});
