import { expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { notificationStore } from '../../../../desktop/utils/notifications/notification-store.js';

const server = await startTestServer();
notificationStore.addNotification({ title: 'Settings have moved', targetView: 'settings' });
notificationStore.addNotification({ title: 'A screen to come', targetView: 'not-built-yet' });
const page = await openInterface({ shell: server.host.shell, url: server.url });

test('opening the list marks the notices read, and each leads to its screen if there is one', async () => {
  await page.getByRole('button', { name: 'Notifications, 2 unread' }).click();
  const bell = page.getByRole('button', { name: 'Notifications', exact: true });
  await bell.waitFor();
  expect(notificationStore.getUnreadCount()).toBe(0);

  await page.getByRole('button', { name: 'A screen to come' }).click();
  expect(await page.getByRole('heading', { name: 'Recent Projects' }).isVisible()).toBe(true);

  await bell.click();
  await page.getByRole('button', { name: 'Settings have moved' }).click();
  await page.getByRole('heading', { name: 'User Profile' }).waitFor();
});
