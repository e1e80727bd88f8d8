/*
 * Checks the notice list through stores with a test clock and a stubbed server answer: what is
 * dropped, replaced, reminded of and cleared. Time moves only through `clock.advance`, which also
 * sets off the reminder checks. The last test goes through the HTTP routes instead, and so works
 * on the store shared by the whole process.
 */
import { beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS, MINUTE_MS } from '#shared/values/durations.js';
import { createNotificationRoutes } from '../../../routes/notifications.js';
import { startTestServer } from '../../../server/test-server.js';
import { createNotificationStore, notificationStore } from './notification-store.js';

/**
 * Read anew at each call of the stub, so a test that assigns it changes what the next check finds.
 */
let pending: unknown;
let clock: ReturnType<typeof createTestClock>;
let store: ReturnType<typeof createNotificationStore>;

beforeEach(() => {
  pending = [];
  clock = createTestClock();
  store = createNotificationStore({ clock, callApi: async () => Response.json({ pending }) });
});

const messages = () => store.getNotifications().map(({ message }) => message);

test('a full list drops its oldest notice, but never a pinned one', () => {
  store.addNotification({ message: 'update', pinned: true });
  // With the pinned notice this makes 51. The 50th addition keeps the pinned one and the 49 newest
  // others, 50 down to 2, so "1" goes.
  for (let number = 1; number <= 50; number += 1) store.addNotification({ message: `${number}` });
  expect(messages()).toHaveLength(50);
  expect(messages().slice(0, 2)).toEqual(['update', '50']);
  expect(messages().at(-1)).toBe('2');
  store.clearAll();
  expect(messages()).toEqual(['update']);
  // Ids count additions and not what is left: 51 came before, and clearing does not start the
  // count again.
  expect(store.addNotification({}).id).toBe('52');
});

test('who has not read of one night reads of the last, beside what else was told', () => {
  const tell = (title: string, message: string) =>
    store.addNotification({ type: 'job_completed', title, message });
  // Works because the store answers the record in its own list. Being read, this one is not
  // replaced by the later nights.
  tell('Consolidation Complete', 'first night').read = true;
  tell('Consolidation Complete', 'second night');
  tell('Dream Cycle Complete', '3 archived');
  tell('Consolidation Complete', 'third night');
  store.addNotification({ type: 'import_done', title: 'Done', message: '3 chats' });
  store.addNotification({ type: 'import_done', title: 'Done', message: '4 chats' });
  expect(messages()).toEqual(['4 chats', '3 chats', 'third night', '3 archived', 'first night']);
});

test('the user is reminded of waiting keystones once a day, and again after clearing the list', async () => {
  store.startNudgeTimer();
  await clock.advance(2 * MINUTE_MS);
  expect(messages()).toEqual([]);
  pending = [{}];
  // Completes the first hour, when the hourly check runs. The one after two minutes found nothing
  // pending.
  await clock.advance(58 * MINUTE_MS);
  expect(messages()).toEqual(['You have 1 keystone awaiting review']);
  pending = [{}, {}, {}];
  // The notice is an hour old, well within the 24 hours in which no second one is added, so the
  // new count stays untold.
  await clock.advance(60 * MINUTE_MS);
  expect(messages()).toHaveLength(1);
  store.clearAll();
  await clock.advance(60 * MINUTE_MS);
  expect(messages()).toEqual(['You have 3 keystones awaiting review']);
});

test('a clock that was ahead for an evening ends no reminders', async () => {
  let aheadMs = 300 * DAY_MS;
  // Only the time that is read runs ahead. The timers still follow the test clock.
  const now = () => clock.now() + aheadMs;
  store = createNotificationStore({
    clock: { ...clock, now },
    callApi: async () => Response.json({ pending: [{}] }),
  });
  store.startNudgeTimer();
  await clock.advance(60 * MINUTE_MS);
  aheadMs = 0;
  // An unread reminder would be replaced by the next one, leaving one notice in place of two.
  store.markAllRead();
  await clock.advance(60 * MINUTE_MS);
  expect(messages()).toHaveLength(2);
});

test('a failing server is no reason to disturb the user', async () => {
  store = createNotificationStore({
    clock,
    // The body does list a keystone, so only the status can keep the count at 0.
    callApi: async () => Response.json({ pending: [{}] }, { status: 500 }),
  });
  store.startNudgeTimer();
  await clock.advance(60 * MINUTE_MS);
  expect(messages()).toEqual([]);
});

test('the panel lists notices, marks them read and clears them', async () => {
  const api = await startTestServer(createNotificationRoutes({ debugLog: () => {} }));
  const { id } = notificationStore.addNotification({
    type: 'import_done',
    title: 'Done',
    message: '3 chats',
  });
  notificationStore.addNotification({ type: 'import_done' });
  const { body } = await api.get('/notifications');
  expect(body.unreadCount).toBe(2);
  // The newest comes first, so the notice added first is at place 1.
  expect(body.notifications[1]).toEqual({
    id,
    type: 'import_done',
    title: 'Done',
    message: '3 chats',
    targetView: 'home',
    createdAt: expect.any(String),
    read: false,
    pinned: false,
    actions: [],
    meta: null,
  });

  // Ids are compared strictly as strings: the number matches nothing and leaves both unread. A
  // request without a body marks all.
  for (const [request, unreadCount] of [
    [{ id: Number(id) }, 2],
    [{ id }, 1],
    [undefined, 0],
  ] as const) {
    expect((await api.post('/notifications/mark-read', request)).body).toEqual({ ok: true, unreadCount });
  }
  await api.post('/notifications/clear');
  expect((await api.get('/notifications')).body).toEqual({ notifications: [], unreadCount: 0 });
});
