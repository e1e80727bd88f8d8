/*
 * Opens the app against a test server, goes to the local models and takes one screenshot before
 * and one after. Clicks and scrolling swallow their failures, so the pictures show whatever the
 * page had reached.
 */
import { test } from 'vitest';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { startTestServer } from '../../../../desktop/server/test-server.js';
const server = await startTestServer();
test('x', { timeout: 90000 }, async () => {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Tools', exact: true }).first().click().catch(() => {});
  await page.waitForTimeout(500);
  await page.screenshot({ path: '/tmp/23-ocr-vision/a.png' });
  await page.getByText('Local Models').first().click({ timeout: 5000 }).catch(() => {});
  await page.waitForTimeout(1500);
  // Brings the vision card into view first, since a screenshot covers only the visible part of the
  // page by default.
  await page.getByText('On-Device Vision Runtime').scrollIntoViewIfNeeded({ timeout: 5000 }).catch(() => {});
  await page.screenshot({ path: '/tmp/23-ocr-vision/b.png' });
});
