/*
 * Opens the pairing screen with a code on show and prints how wide the sync key is. Nothing here
 * turns on Wi-Fi sync, so the server must start with it on for the button to be enabled.
 */
import { test } from 'vitest';
import { startPhoneSync } from '../../../../desktop/routes/sync/test-phone.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

const { server } = await startPhoneSync();
const page = await openInterface({ shell: server.host.shell, url: server.url });
test('shots', async () => {
  await page.getByRole('button', { name: 'Tools', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Mobile Sync' }).click();
  await page.getByRole('button', { name: 'Show pairing code' }).click();
  await page.setViewportSize({ width: 900, height: 1100 });
  // A first number larger than the second means that the key does not fit its field and has to
  // scroll.
  console.log(await page.getByLabel('Sync key').evaluate((node) => [node.scrollWidth, node.clientWidth]));
});
