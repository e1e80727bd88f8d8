/*
 * Checks the navigation bar in a real page against a test server. Both tests share one page, so
 * the larger text and the window size set by the first still apply in the second.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });

test('with larger text, all of the bar stays in the window', async () => {
  await page.addStyleTag({ content: 'html { font-size: 20px }' });
  await page.setViewportSize({ width: 1200, height: 800 });
  const settings = page.getByRole('button', { name: 'Settings', exact: true });
  const findEnd = async () => {
    const box = await settings.boundingBox();
    // The right edge of Settings, the last button in the bar; null as long as it has no box.
    return box && box.x + box.width;
  };
  await expect.poll(findEnd).toBeLessThan(1200);
});

// The three cases run on the same page, each starting from the screen that the one before opened.
test.each(['Notebook', 'Writing', 'Bio'])('whoever chooses %s by keyboard goes on there', async (name) => {
  await page.getByRole('button', { name: 'Content', exact: true }).press('Enter');
  await page.getByRole('menuitem', { name, exact: true }).press('Enter');
  // closest also matches main itself, so a focused field and a focused main both pass.
  await expect.poll(() => page.evaluate(() => document.activeElement?.closest('main') !== null)).toBe(true);
  await expect.poll(() => page.getByRole('menu').count()).toBe(0);
});
