import { expect, test } from 'vitest';
import { DEFAULT_AUTO_RECALL, readRecall } from './settings-state.js';

test.each([
  ['nothing was stored', {}, DEFAULT_AUTO_RECALL],
  ['only the master switch was stored', { enabled: false }, { ...DEFAULT_AUTO_RECALL, enabled: false }],
  ['a field is of another kind', { threshold: '0.9', maxItems: 5 }, { ...DEFAULT_AUTO_RECALL, maxItems: 5 }],
])('when %s, recall shows what the server will do', (_when, stored, shown) => {
  expect(readRecall(stored as object)).toEqual(shown);
});
