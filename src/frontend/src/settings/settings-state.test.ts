import { expect, test } from 'vitest';
import { parseMaxItems, parseThreshold } from './recall-numbers.js';
import { DEFAULT_AUTO_RECALL, readRecall } from './settings-state.js';

test.each([
  ['nothing was stored', {}, DEFAULT_AUTO_RECALL],
  ['only the master switch was stored', { enabled: false }, { ...DEFAULT_AUTO_RECALL, enabled: false }],
  ['a field is of another kind', { threshold: '0.9', maxItems: 5 }, { ...DEFAULT_AUTO_RECALL, maxItems: 5 }],
])('when %s, recall shows what the server will do', (_when, stored, shown) => {
  expect(readRecall(stored as object)).toEqual(shown);
});

test.each([
  [parseThreshold, '', 0.45],
  [parseThreshold, '1.7', 1],
  [parseThreshold, '-0.2', 0],
  [parseThreshold, '0.6', 0.6],
  [parseMaxItems, 'many', 3],
  [parseMaxItems, '0', 1],
  [parseMaxItems, '25', 10],
  [parseMaxItems, '2.9', 2],
])('%o takes "%s" as %d', (parse, text, value) => {
  expect(parse(text)).toBe(value);
});
