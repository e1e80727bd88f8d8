import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const { settings: stored } = server.host;
// Set by hand, in the file.
const unshown = { hydeTimeoutMs: 9000, tokenBudget: 900 };
stored.saveSettings({ crossConversationMemory: unshown });
const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Settings', exact: true }).click();

const lanSwitch = page.getByRole('switch', { name: 'Allow connections from local network.' });
const developerLogs = page.getByRole('switch', { name: 'Enable developer logs.' });

test('a refused change turns back and says why', async () => {
  await refuseChanges(page, 'The disk is full');
  await developerLogs.click();
  await page.getByText('The disk is full').waitFor();
  await expect.poll(() => developerLogs.isChecked()).toBe(false);
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('profile:tester/developerLogsEnabled')))
    .toBe('false');

  await page.unrouteAll();
  await developerLogs.click();
  await page.getByText('Developer logs enabled').waitFor();
  expect(stored.getSettings().developerLogsEnabled).toBe(true);
});

test('the server opens to the local network only after a clear yes', async () => {
  await lanSwitch.click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => lanSwitch.isChecked()).toBe(false);
  expect(stored.getSettings().lanBindEnabled).toBe(false);

  await lanSwitch.click();
  await page.getByRole('button', { name: 'Allow connections' }).click();
  await vi.waitFor(() => expect(stored.getSettings().lanBindEnabled).toBe(true));
});

test('recall is saved as a whole, with the number that the field comes to and with what is not shown', async () => {
  await page.getByRole('button', { name: 'Fine-tuning' }).click();
  const threshold = page.getByLabel('Relevance threshold');
  const type = async (text: string) => {
    await threshold.selectText();
    await page.keyboard.type(text);
    await threshold.blur();
  };
  await type('0,6');
  await page.getByText('Memory & recall settings saved').waitFor();
  await expect.poll(() => threshold.inputValue()).toBe('0.6');
  expect(stored.getSettings().crossConversationMemory).toEqual({
    enabled: true,
    hyde: true,
    threshold: 0.6,
    maxItems: 3,
    ...unshown,
  });
  await type('1.7');
  await page.getByRole('alert').getByText('At most 1.').waitFor();
  await expect.poll(() => threshold.inputValue()).toBe('1');
});

test('what is set while an earlier change is on its way stays set', async () => {
  const held: (() => void)[] = [];
  await page.route('**/api/settings', async (route) => {
    if (route.request().method() === 'POST') await new Promise<void>((resolve) => held.push(resolve));
    await route.continue();
  });
  const letOneThrough = async () => {
    await expect.poll(() => held.length).toBe(1);
    held.pop()!();
  };
  const hyde = page.getByRole('switch', { name: 'Smarter recall (HyDE).' });
  const limit = page.getByLabel('Max recalled items');
  const reload = page.waitForResponse(
    (response) => response.url().endsWith('/api/settings') && response.request().method() === 'GET',
  );
  await hyde.click();
  await limit.fill('7');
  await limit.blur();
  await letOneThrough();
  await reload;
  await expect.poll(() => limit.inputValue()).toBe('7');
  await hyde.click();
  await letOneThrough();
  await letOneThrough();
  await vi.waitFor(() =>
    expect(stored.getSettings().crossConversationMemory).toMatchObject({ hyde: true, maxItems: 7 }),
  );
  await page.unrouteAll();
});

test('the list of sections leads to each, also to the last', async () => {
  const sections = page.getByRole('navigation', { name: 'Sections' });
  for (const name of ['Developer', 'Lumora', 'User Profile']) {
    await sections.getByRole('button', { name }).click();
    await page.waitForTimeout(100);
    await expect.poll(() => sections.locator('[aria-current]').allTextContents()).toEqual([name]);
    const { y } = (await page.getByRole('region', { name, exact: true }).boundingBox())!;
    expect(y > 0 && y < 900).toBe(true);
  }
  await page.getByRole('region', { name: 'User Profile', exact: true }).hover();
  await page.mouse.wheel(0, 20_000);
  await expect.poll(() => sections.locator('[aria-current]').allTextContents()).toEqual(['Developer']);
});

function refuseChanges(page: Page, error: string) {
  return page.route('**/api/settings', (route) =>
    route.request().method() === 'POST' ? route.fulfill({ status: 500, json: { error } }) : route.continue(),
  );
}
