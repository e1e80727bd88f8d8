import { expect, test } from 'vitest';
import { extractLocalDisplayText, filterLocalLogs } from './local-stream-text.js';

const records = (...list: object[]) => list.map((record) => JSON.stringify(record)).join('\n');

test.each([
  ['Just text', 'Just text'],
  [records({ type: 'assistantText', text: 'Hi' }, { type: 'assistantText', text: 'there' }), 'Hi\nthere'],
  [
    records(
      { type: 'log', data: 'loading' },
      { type: 'result_start' },
      { type: 'log', data: 'shown' },
      { type: 'result_end' },
      { type: 'log', data: 'done' },
    ),
    'shown',
  ],
  // Anything else is an answer in its own right.
  [records({ type: 'usage' }), records({ type: 'usage' })],
  [records({ type: 'tool-start' }), records({ type: 'tool-start' })],
  ['{ not: json }', '{ not: json }'],
])('%j', (content, text) => expect(extractLocalDisplayText(content)).toBe(text));

test('the logs leave tools out and keep what is no record', () => {
  expect(filterLocalLogs(`${records({ type: 'tool-start' }, { type: 'done' })}\n\noops`)).toBe(
    '{"type":"done"}\noops',
  );
});
