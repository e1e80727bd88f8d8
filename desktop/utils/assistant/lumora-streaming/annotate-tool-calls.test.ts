import { expect, test } from 'vitest';
import { annotateExecutedToolCalls } from './annotate-tool-calls.js';

const calls = (...names: string[]) => names.map((name) => ({ name }));

test.each([
  [
    'Done.',
    calls('a'),
    '(For the record, I executed 1 real tool call in this turn — a — and the text below reports its actual results.)\nDone.',
  ],
  [
    'Done.',
    calls('a', 'a', ''),
    '(For the record, I executed 3 real tool calls in this turn — a — and the text below reports their actual results.)\nDone.',
  ],
  [
    '',
    calls('a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'),
    '(For the record, I executed 8 real tool calls in this turn — a, b, c, d, e, f +2 more.)',
  ],
  ['Done.', [], 'Done.'],
  ['Done.', undefined, 'Done.'],
])('the model is reminded of what it did for %j with %j', (content, toolCalls, expected) => {
  const timestamp = '2026-01-01';
  const messages = [
    { role: 'user', content: 'Do it', timestamp, toolCalls },
    { role: 'assistant', content, timestamp, toolCalls },
  ];
  expect(annotateExecutedToolCalls(messages)).toEqual([
    { role: 'user', content: 'Do it' },
    { role: 'assistant', content: expected },
  ]);
});
