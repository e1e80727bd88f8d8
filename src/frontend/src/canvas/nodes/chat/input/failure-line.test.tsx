/*
 * Checks when the failure line appears and when it leads to the keys, by searching the rendered
 * markup for the error or a button.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { ChatInputData } from '../../kit/node-data.js';
import { FailureLine } from './failure-line.js';

test.each<[ChatInputData, boolean]>([
  [{ error: 'Overloaded' }, true],
  [{ error: 'Overloaded', interactionState: 'ready' }, true],
  // Another model has answered the same message.
  [{ error: 'Overloaded', interactionState: 'sent' }, false],
  [{}, false],
])('%j tells of a failure: %s', (data, isShown) => {
  expect(renderToStaticMarkup(<FailureLine data={data} />).includes('Overloaded')).toBe(isShown);
});

test.each([
  ['401 invalid x-api-key', true],
  ['529 Overloaded', false],
])('"%s" leads to the keys: %s', (error, isLeading) => {
  // The data names no state, which counts as ready, so the error is shown in both cases.
  const html = renderToStaticMarkup(<FailureLine data={{ error }} />);
  expect(html.includes('<button')).toBe(isLeading);
});
