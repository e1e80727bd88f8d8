/*
 * Checks that the shared cache ends up with the newest answer when requests, local changes and
 * news from the server cross each other. Query observers play the part of screens, and `news`
 * calls the handlers that use-answer.js registers for its topic. The cache outlives a test, so
 * those that store something under PAGE clear it at the end.
 */
import { QueryObserver } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import type { ChangedAnswers } from '#shared/application/window-topics.js';
import { ApiError } from './api.js';
import { answers, knownAnswer, loadAnswer, setAnswer } from './use-answer.js';

const PAGE = '/api/page';

/** What the server tells of changes. */
const news = vi.hoisted(() => {
  const heard = { onStart() {}, onEvent(_change: ChangedAnswers) {} };
  // The handlers are copied onto `heard` itself, so `news.onEvent` reaches the real ones although
  // `news` was returned earlier.
  const followTopic = (_topic: string, follower: typeof heard) => Object.assign(heard, follower);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { followTopic }));
  return heard;
});

test.each([
  ['the window has made', () => setAnswer(PAGE, () => 'new')],
  ['the server tells of', () => news.onEvent({ beginnings: [PAGE], unchanged: [] })],
])('an answer that was on its way does not hide a change that %s', async (_whose, tellChange) => {
  let stored = 'old';
  const deliveries: (() => void)[] = [];
  const queryFn = () => {
    // Fixed when asked, not when delivered: the first request still brings 'old' after `stored`
    // has changed.
    const answer = stored;
    return new Promise<string>((resolve) => deliveries.push(() => resolve(answer)));
  };
  const stopShowing = new QueryObserver(answers, { queryKey: [PAGE], queryFn }).subscribe(() => {});

  stored = 'new';
  tellChange();
  await vi.waitFor(() => {
    // Runs anew at each attempt, since the request that follows the outdated one adds its delivery
    // later. Resolving a promise twice does nothing.
    for (const deliver of deliveries) deliver();
    expect(answers.isFetching()).toBe(0);
  });
  expect(knownAnswer(PAGE)).toBe('new');
  stopShowing();
  answers.clear();
});

test('an answer that was asked for before a change does not stay', async () => {
  let stored = 'old';
  let deliver = () => {};
  vi.stubGlobal('fetch', async () => {
    const answer = Response.json(stored);
    await new Promise<void>((resolve) => {
      deliver = resolve;
    });
    return answer;
  });
  const observer = new QueryObserver(answers, { queryKey: [PAGE], queryFn: async () => stored });
  const stopShowing = observer.subscribe(() => {});
  const loading = loadAnswer(PAGE);
  stored = 'new';
  news.onEvent({ beginnings: [PAGE], unchanged: [] });
  await vi.waitFor(() => expect(knownAnswer(PAGE)).toBe('new'));
  deliver();
  // The caller gets what its own request brought, though the cache moves on to 'new'.
  expect(await loading).toBe('old');
  await vi.waitFor(() => expect(knownAnswer(PAGE)).toBe('new'));
  stopShowing();
  answers.clear();
});

test.each([
  ['the server is well again', new Error("Kestrelbay's server does not answer"), () => {}],
  [
    'it has changed what it refuses',
    new ApiError('There is no list', 404),
    () => news.onEvent({ beginnings: [''], unchanged: [] }),
  ],
])('what could not be asked for shows once %s, without a sign of loading till then', async (...row) => {
  const [, failure, tellChange] = row;
  vi.useFakeTimers();
  const queryFn = vi.fn().mockRejectedValue(failure);
  const seen: unknown[] = [];
  const observer = new QueryObserver(answers, { queryKey: ['/api/list'], queryFn });
  const stopShowing = observer.subscribe(({ status, data }) => seen.push(data ?? status));
  // Long enough for many recovery attempts, 4 seconds apart, after the lost connection; the 404
  // causes none.
  await vi.advanceTimersByTimeAsync(60_000);
  tellChange();
  await vi.advanceTimersByTimeAsync(1);
  queryFn.mockResolvedValue('the list');
  // The refusal needs this second event to be asked about again, while the lost connection
  // recovers by its timer within the next 10 seconds.
  tellChange();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(seen.slice(seen.indexOf('error'))).toEqual(['error', 'the list']);
  stopShowing();
  answers.clear();
  vi.useRealTimers();
});

test('what the server changes is asked for again, and after a lost connection all that is shown', async () => {
  const asked: string[] = [];
  const show = (path: string) => {
    const queryFn = async () => asked.push(path);
    return new QueryObserver(answers, { queryKey: [path], queryFn }).subscribe(() => {});
  };
  const closeAll = ['/api/todos?open=true', '/api/ideas'].map(show);
  const listAsked = async () => {
    await vi.waitUntil(() => answers.isFetching() === 0);
    return asked.splice(0);
  };
  await listAsked();
  news.onEvent({ beginnings: ['/api/todos', '/api/jobs'], unchanged: [] });
  expect(await listAsked()).toEqual(['/api/todos?open=true']);
  news.onEvent({ beginnings: [''], unchanged: ['/api/todos'] });
  expect(await listAsked()).toEqual(['/api/ideas']);
  news.onStart();
  expect(await listAsked()).toEqual(['/api/todos?open=true', '/api/ideas']);
  for (const close of closeAll) close();
});

test('whoever opens a screen is shown what the server says now, though the clock was set back', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const queryFn = vi.fn(async () => 'news');
  const open = () => new QueryObserver(answers, { queryKey: [PAGE], queryFn }).subscribe(() => {});
  // Opens a screen and closes it at once; the request goes on and fills the cache.
  open()();
  await vi.waitFor(() => expect(knownAnswer(PAGE)).toBe('news'));
  // The known answer now lies an hour in the future, and a stale time of 0 would count it as fresh
  // for that hour.
  vi.setSystemTime(Date.now() - 60 * 60 * 1000);
  open()();
  expect(queryFn).toHaveBeenCalledTimes(2);
  answers.clear();
  vi.useRealTimers();
});
