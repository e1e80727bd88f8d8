import { expect, test } from 'vitest';
import { hydrateIndices } from './llm-refs.js';

const ITEMS = [{ id: 'a' }, { id: 'b' }, { id: 'c' }];

test.each([
  ['numbers and texts, in the order of the model', [3, ' 1 ', '[2]'], null, 3, ['c', 'a', 'b']],
  ['repeated ones once, before the limit counts', [2, '2', 1, 3], null, 2, ['b', 'a']],
  ['only whole numbers of the list', [0, 4, -1, 1.5, 'P2', '', null, {}, 2], null, 3, ['b']],
  ['ids where no number fits', [7], ['x', 'c', 'c', 5, 'a'], 3, ['c', 'a']],
  ['no ids beside a number that fits', [1], ['c'], 3, ['a']],
  ['nothing from what is no list', '1', 'a', 3, []],
])('%s', (_case, references, fallbackIds, limit, ids) => {
  expect(hydrateIndices(references, fallbackIds, ITEMS, limit)).toEqual(ids);
});
