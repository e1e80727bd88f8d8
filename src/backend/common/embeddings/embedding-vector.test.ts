/*
 * Checks that a model's output comes out as one plain vector or is refused with a telling message,
 * and that rows are averaged.
 */
import { expect, test } from 'vitest';
import { meanVector, tensorToVector } from './embedding-vector.js';

/**
 * Its 384 numbers have a norm of exactly 1, so each refused case breaks just one rule.
 */
const unit = [1, ...Array(383).fill(0)];

test.each([
  ['a tensor with one row', { tolist: () => [[unit]] }],
  ['packed numbers', Float32Array.from(unit)],
])('%s is a vector', (_, output) => {
  expect(tensorToVector(output)).toEqual(unit);
});

test.each([
  ['nothing', undefined, 'non-vector'],
  ['two rows', [unit, unit], 'must be 384, received 2'],
  ['too few numbers', unit.slice(1), 'must be 384, received 383'],
  ['no number', [Number.NaN, ...unit.slice(1)], 'non-finite'],
  ['another length', [0.98, ...unit.slice(1)], 'not unit-normalized (norm 0.98)'],
])('%s is refused', (_, output, message) => {
  expect(() => tensorToVector(output)).toThrow(message);
});

test('several rows of an embedder count as their mean', () => {
  // By place: (1 + 3) / 2 = 2 and (1 + 0) / 2 = 0.5.
  expect(meanVector([new Array(2).fill(1), [3, 0]])).toEqual([2, 0.5]);
  expect(meanVector('text')).toEqual([]);
});
