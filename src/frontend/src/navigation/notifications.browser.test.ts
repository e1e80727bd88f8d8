/*
 * Drives the bell in a browser against a test server, with notices put straight into the server's
 * store. Server, store and page are shared by both tests, so their order counts: the first reads
 * all notices, and the second looks for a bell without an unread count and a list that can still
 * be cleared.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { notificationStore } from '#desktop/utils/jobs/notifications/notification-store.js';

const server = await startTestServer();
notificationStore.addNotification({ title: 'Settings have moved', targetView: 'settings' });
notificationStore.addNotification({ title: 'A screen to come', targetView: 'not-built-yet' });
const page = await openInterface({ shell: server.host.shell, url: server.url });

test('opening the list shows what is new and marks it read; each notice leads to its screen if there is one', async () => {
  // Two notices are there from the start and a third is added below. A poll may fetch it before
  // the click, so the name may hold either number.
  const unread = page.getByRole('button', { name: /^Notifications, [23] unread$/ });
  await unread.waitFor();
  notificationStore.addNotification({ title: 'Just arrived', targetView: 'home' });
  await unread.click();
  await page.getByRole('button', { name: 'Just arrived' }).waitFor();
  const bell = page.getByRole('button', { name: 'Notifications', exact: true });
  await bell.waitFor();
  expect(notificationStore.getUnreadCount()).toBe(0);
  // All three keep their mark although the store counts none as unread: the page remembers which
  // were new at opening.
  await expect.poll(() => page.getByRole('img', { name: 'New' }).count()).toBe(3);

  await page.getByRole('button', { name: 'A screen to come' }).click();
  await expect.poll(() => page.getByRole('heading', { name: 'Recent Projects' }).isVisible()).toBe(true);

  await bell.click();
  await page.getByRole('button', { name: 'Settings have moved' }).click();
  await page.getByRole('heading', { name: 'User Profile' }).waitFor();
});

test('whoever clears the list by keyboard goes on in it', async () => {
  await page.getByRole('button', { name: 'Notifications', exact: true }).press('Enter');
  await page.getByRole('button', { name: 'Clear all' }).press('Enter');
  await page.getByText('No notifications').waitFor();
  await page.locator('button[aria-label=Close]:focus').waitFor();
});
