import { expect, test } from 'vitest';
import { findTurns } from './find-turns.js';

const answer = (id: string, turnId?: string) => ({ id, type: 'claudeResponse', data: { turnId } });
const link = (source: string, target: string) => ({ source, target });

test('an answer whose question is gone does not become one of the question before', () => {
  const nodes = [{ id: 'q', type: 'claudeInput' }, answer('a', 't1'), answer('b', 't1'), answer('c', 't2')];
  const edges = [link('q', 'a'), link('a', 'b'), link('b', 'c')];
  expect([...findTurns({ nodes, edges })]).toEqual([
    ['t1', { question: 'q', answers: ['a', 'b'] }],
    ['t2', { answers: ['c'] }],
  ]);
});
