/*
 * Feeds parsePseudoCalls a table of texts and compares the calls found, as pairs of name and
 * arguments. The rows cover aliases, quoting, values that cannot be read and the order of results.
 * A last test limits the time for a long text.
 */
import { expect, test } from 'vitest';
import { measureWorkMs } from '#desktop/testing/measure-work.js';
import { parsePseudoCalls } from './pseudo-calls.js';

test.each([
  ['', []],
  ['Call:project_list() and call: project_list()', []],
  [
    "call:memory_search(query='roadmap', maxResults=5)",
    [['memory-search', { query: 'roadmap', maxResults: 5 }]],
  ],
  ['functionCall : project_list()', [['project-list', {}]]],
  ['call:memory-search{query="plans"}', [['memory-search', { query: 'plans' }]]],
  ['call:memory-search{query=\\"plans\\"}', [['memory-search', { query: 'plans' }]]],
  ["call:memory.search{query:'plans', maxResults:2}", [['memory-search', {}]]],
  // The comma ends the argument, so nothing is left of it.
  ["functionCall: Memory_Search(query='a, b')", [['memory-search', {}]]],
  ["call:default_api.memory_search(query='x')", [['default_api.memory_search', { query: 'x' }]]],
  [
    "call:a(on=true,\n off='false', n='1.5', b=5x, c=-2, d=\"e\", f='', f='g', word)",
    [['a', { on: true, off: false, n: 1.5, b: 5, f: 'g' }]],
  ],
  [
    'call:c{} functionCall: b() call:a() call:a()',
    [
      ['a', {}],
      ['a', {}],
      ['b', {}],
      ['c', {}],
    ],
  ],
])('finds the calls in %j', (text, calls) => {
  // Calls come form by form, not by position, so c{} is last though written first. Of a repeated
  // key the last value stays: f ends as 'g'.
  expect(parsePseudoCalls(text).map(({ name, args }) => [name, args])).toEqual(calls);
});

test('a long answer is read at once', async () => {
  // No closing bracket follows within 1000 characters, so the search must give up quickly.
  const text = `call:a(${'x'.repeat(200_000)})`;
  expect(await measureWorkMs(() => parsePseudoCalls(text))).toBeLessThan(5000);
});
