import { expect, test } from 'vitest';
import { parseCutList, parseModelList } from './parse-model-list.js';

test.each([
  ['As said in [1]: [{"a":1},{"a":2}]', [{ a: 1 }, { a: 2 }]],
  ['[{"a":"smile :]"}]\n\nI left out the others [see above].', [{ a: 'smile :]' }]],
  ['The only one: [{"tags":["x"]}], as in ["y"]', [{ tags: ['x'] }]],
  ['Here:\n```json\n{"events":[{"a":1}]}\n```\nAs in [2].', [{ a: 1 }]],
  ['Nothing qualifies: []', []],
  ['{"events":[]}', []],
  ['I cannot do that, see [1].\n\n- [ ] Ask me something else', undefined],
  ['{"error":"[] is all that I could say"}', undefined],
  ['[{"a":1,"tags":["x"]},{"a":2,"ta', undefined],
])('the list in %j is %j', (answer, list) => {
  expect(parseModelList(answer)).toEqual(list);
});

test('of a list that breaks off, the whole elements count', () => {
  expect(parseCutList('As in [1]: [{"a":{"b":1}},{"a":{"b":2}},{"a":{"b":3},')).toEqual([
    { a: { b: 1 } },
    { a: { b: 2 } },
  ]);
});
