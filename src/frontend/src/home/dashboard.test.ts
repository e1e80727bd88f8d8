import { beforeEach, expect, test, vi } from 'vitest';
import { createDashboardWatch } from './dashboard-watch.js';
import { formatTimeAgo } from './home-times.js';

/** What the server answers by path; a number is the status of a failure. */
let answers: Record<string, unknown>;
vi.stubGlobal('fetch', async (path: string) => {
  const answer = answers[path] ?? 404;
  return typeof answer === 'number' ? new Response('{}', { status: answer }) : Response.json(answer);
});
beforeEach(() => {
  answers = {};
});

test('a nightly run that ends reloads the dashboard once; the first look only takes note', async () => {
  const onChange = vi.fn();
  const look = createDashboardWatch(onChange);
  const runs = [{ lastRunAt: 'monday' }, { lastRunAt: 'monday' }, 500, {}, { lastRunAt: 'tuesday' }];
  const changes = [];
  for (const run of [...runs, { lastRunAt: 'tuesday' }]) {
    answers = { '/api/jobs/dream/settings': run };
    await look();
    changes.push(onChange.mock.calls.length);
  }
  expect(changes).toEqual([0, 0, 0, 0, 1, 1]);
});

test.each([
  [undefined, ''],
  ['2027-01-10T12:05:00Z', 'just now'],
  ['2027-01-03T13:00:00Z', '6d ago'],
  ['2027-01-03T11:00:00Z', 'Jan 3'],
])('%s reads as "%s"', (time, text) => {
  vi.useFakeTimers({ now: new Date('2027-01-10T12:00:00Z') });
  expect(formatTimeAgo(time)).toBe(text);
  vi.useRealTimers();
});
