import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const KEY = 'sk-ant-a-very-secret-key';

const server = await startTestServer();
const { settings: stored } = server.host;
const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Settings', exact: true }).click();
await page.getByRole('button', { name: 'Manage API Providers' }).click();
// No key of a test goes to a provider.
await page
  .context()
  .route('**/api/health/test/*', (route) =>
    route.fulfill({ json: { ok: true, latencyMs: 5, model: 'claude-sonnet-5' } }),
  );
const card = page.locator('section', { has: page.getByRole('heading', { name: 'Anthropic' }) }).first();

test('a refused key stays in its field with the reason, a saved one is never seen again', async () => {
  await card.getByRole('button', { name: 'Add API key' }).click();
  await page.route('**/api/health/save-key', (route) =>
    route.fulfill({ status: 500, json: { error: 'The key store is locked' } }),
  );
  const field = card.getByLabel('Anthropic API key');
  await field.fill(KEY);
  await field.press('Enter');
  await card.getByText('The key store is locked').waitFor();
  await expect.poll(() => field.inputValue()).toBe(KEY);

  await page.unrouteAll();
  await card.getByRole('button', { name: 'Save' }).click();
  await card.getByText('Connected (5ms)').waitFor();
  expect(stored.getSettings().anthropicApiKey).toBe(KEY);
  expect(await page.content()).not.toContain(KEY);
  await page.getByText('1 of 4 providers configured').waitFor();
});

test('a key that was just removed is not called saved', async () => {
  await card.getByRole('button', { name: 'Remove' }).click();
  await card.getByRole('button', { name: 'Add API key' }).waitFor();
  await expect.poll(() => card.getByText('Saved').count()).toBe(0);
  stored.saveSettings({ anthropicApiKey: KEY });
  await page.evaluate(() => window.dispatchEvent(new Event('kestrelbay:refresh-model-info')));
});

test('what a slow test finds out about a key is not told of the next one', async () => {
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route(
    '**/api/health/test/anthropic',
    async (route) => {
      await answered;
      await route.fulfill({ json: { ok: false, error: 'No such key' } });
    },
    { times: 1 },
  );
  await card.getByRole('button', { name: 'Test Connection' }).click();
  await card.getByRole('button', { name: 'Change' }).click();
  await card.getByLabel('Anthropic API key').fill(KEY);
  await card.getByRole('button', { name: 'Save' }).click();
  await card.getByText('Connected (5ms)').waitFor();
  const told = page.waitForResponse('**/api/health/test/anthropic');
  answer();
  await (await told).finished();
  await page.evaluate(() => new Promise(requestAnimationFrame));
  await expect.poll(() => card.getByText('No such key').count()).toBe(0);
  await page.unrouteAll();
});

test("a provider's last model stays on, and the user hears why", async () => {
  const enabledModels = { ...stored.getSettings().enabledModels, anthropic: ['claude-sonnet-5'] };
  stored.saveSettings({ enabledModels });
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  await page.getByRole('button', { name: 'Manage API Providers' }).click();
  await page.getByText('Select Models').click();

  const lastModel = page.getByRole('switch', { name: /^Claude Sonnet 5/ });
  await lastModel.click();
  await page.getByText('At least one model must remain enabled per provider').waitFor();
  await expect.poll(() => lastModel.isChecked()).toBe(true);
});

test('a switch, a star and a choice that the server refuses stay as they were', async () => {
  await page.route('**/api/{settings,health/preferred-model}', (route) => {
    const { pathname } = new URL(route.request().url());
    return route.request().method() === 'POST'
      ? route.fulfill({ status: 500, json: { error: `${pathname} refuses` } })
      : route.continue();
  });
  const thinking = page.getByRole('switch', { name: 'Show model thinking' });
  await thinking.click();
  await page.getByText('/api/settings refuses').waitFor();
  await expect.poll(() => thinking.isChecked()).toBe(false);

  const star = page.getByRole('button', { name: 'Claude Sonnet 5: Set as preferred model' });
  await star.click();
  await page.getByText('/api/health/preferred-model refuses').waitFor();
  await expect.poll(() => star.getAttribute('aria-pressed')).toBe('false');
  await page.locator('[data-toast]').getByRole('button', { name: 'Dismiss' }).last().click();

  const lumora = page.getByRole('combobox', { name: 'Lumora speaks with' });
  const before = await lumora.textContent();
  await lumora.click();
  await page.getByRole('option').filter({ hasNotText: before! }).first().click();
  await page.getByText('/api/health/preferred-model refuses').waitFor();
  await expect.poll(() => lumora.textContent()).toBe(before);
  await page.unrouteAll();
});

test('a provider answers with the model that is chosen on its card', async () => {
  const anthropic = ['claude-sonnet-5', 'claude-haiku-4-5'];
  stored.saveSettings({ enabledModels: { ...stored.getSettings().enabledModels, anthropic } });
  await page.evaluate(() => window.dispatchEvent(new Event('kestrelbay:refresh-model-info')));
  const choice = card.getByRole('combobox', { name: 'Default model of Anthropic' });
  await choice.click();
  await page.getByRole('option', { name: 'Claude Haiku 4.5' }).click();
  await expect.poll(() => stored.getSettings().anthropicModel).toBe('claude-haiku-4-5');
  await expect.poll(() => choice.textContent()).toBe('Claude Haiku 4.5');
});

test('whoever switches off the model in use hears which one answers now, and can take it back', async () => {
  const enabledModels = {
    ...stored.getSettings().enabledModels,
    anthropic: ['claude-opus-4-6', 'claude-sonnet-5'],
  };
  const before = { anthropicModel: 'claude-sonnet-5', preferredModel: 'claude-sonnet-5' };
  stored.saveSettings({ ...before, enabledModels });
  await page.evaluate(() => window.dispatchEvent(new Event('kestrelbay:refresh-model-info')));
  await page.getByRole('switch', { name: /^Claude Sonnet 5/ }).click();
  const told = page
    .locator('[data-toast]')
    .filter({ hasText: 'Claude Opus 4.6 now answers in place of Claude Sonnet 5.' });
  await told.waitFor();
  expect(stored.getSettings()).toMatchObject({ anthropicModel: 'claude-opus-4-6' });
  await told.getByRole('button', { name: 'Take back' }).click();
  await expect.poll(() => stored.getSettings()).toMatchObject(before);
  expect(stored.getSettings().enabledModels?.anthropic).toContain('claude-sonnet-5');
});
