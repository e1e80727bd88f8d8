/*
 * Checks that a value given to `setAnswer` outlasts a fetch begun before it.
 */
import { QueryObserver } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { answers, knownAnswer, setAnswer } from './use-answer.js';

test('an answer that was on its way does not undo a change', async () => {
  const path = '/api/page';
  let stored = 'old';
  const deliveries: (() => void)[] = [];
  const queryFn = () => {
    // Read when asked, so the first delivery brings 'old' even after `stored` has changed.
    const answer = stored;
    return new Promise<string>((resolve) => deliveries.push(() => resolve(answer)));
  };
  const stopShowing = new QueryObserver(answers, { queryKey: [path], queryFn }).subscribe(() => {});

  stored = 'new';
  setAnswer(path, () => 'new');
  // Tries again until no fetch is left; resolving a promise twice does nothing.
  await vi.waitFor(() => {
    for (const deliver of deliveries) deliver();
    expect(answers.isFetching()).toBe(0);
  });
  expect(knownAnswer(path)).toBe('new');
  stopShowing();
});
