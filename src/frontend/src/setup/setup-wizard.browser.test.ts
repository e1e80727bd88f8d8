import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startApplication } from '#desktop/lifecycle/start-application.js';
import type { ServerHost } from '#desktop/server/server-host.js';
import { startEmbeddedServer } from '#desktop/server/start-server.js';
import { createHeadlessShell } from '#desktop/shell/headless-shell.js';
import { applicationDir } from '#desktop/testing/application-dir.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const KEY = 'sk-a-very-secret-key';

const folder = await mkdtemp(join(tmpdir(), 'kestrelbay-setup-'));
const shell = createHeadlessShell({ isPackaged: true, userDataDir: join(folder, 'application') });
const provider = await startFakeProvider();
let host: ServerHost;
let page: Page;

/** The whole application, from its first start on: the user has just created and chosen a profile. */
beforeAll(async () => {
  vi.stubEnv('KESTRELBAY_DATA_ROOT', join(folder, 'data'));
  vi.stubEnv('PORT', undefined);
  for (const [name, value] of Object.entries(provider.env)) vi.stubEnv(name, value);
  // The application's own handlers would hide the faults of these tests.
  vi.spyOn(process, 'on').mockReturnValue(process);
  const started = startApplication({
    shell,
    applicationDir,
    startServer(serverHost) {
      host = serverHost;
      return startEmbeddedServer(serverHost);
    },
  });
  const selector = await vi.waitFor(() => {
    const window = shell.windows()[1];
    if (!window?.page.mainFrame) throw new Error('The profile selector is not open yet');
    return window;
  });
  await shell.user.call(selector, 'profiles:create', { name: 'Robin' });
  await shell.user.call(selector, 'profiles:select', 'robin');
  await started;
  await vi.waitFor(() => expect(shell.windows()[0]?.page.mainFrame).toBeTruthy());
  page = await openInterface({ shell, url: `http://localhost:${process.env.PORT}` });
});

afterAll(async () => {
  const server = host.state.expressServer;
  shell.app.quit();
  server?.closeAllConnections();
  await provider.stop();
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, maxRetries: 5 });
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const keyField = (provider: string) => page.getByLabel(`${provider} API key`);
const storedKey = () => host.settings.getSettings().openaiApiKey;

test('a key is tried out while it is entered, and neither a failure nor going back loses it', async () => {
  await button('Get Started').waitFor();
  const chosenAtOnce = await page.evaluate(async () => {
    const pass = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
    document.querySelector<HTMLElement>('main button')!.click();
    await pass(0);
    document.querySelector<HTMLElement>('[placeholder="xai-…"]')!.focus();
    await pass(200);
    return document.activeElement?.getAttribute('placeholder');
  });
  expect(chosenAtOnce).toBe('xai-…');
  await expect.poll(() => button('Continue').isDisabled()).toBe(true);
  await keyField('OpenAI').fill('sk-ant-of-another-provider');
  await page.getByText('This is a key of Anthropic.').waitFor();
  expect(provider.requests).toEqual([]);
  provider.fail(401);
  await keyField('OpenAI').fill('sk-with-a-typo');
  await page.getByText('Invalid API key. Check that your key is correct and active.').waitFor();
  await keyField('OpenAI').fill(` ${KEY} `);
  await page.getByText('OpenAI accepts this key').waitFor();
  expect(provider.requests.at(-1)?.headers.authorization).toBe(`Bearer ${KEY}`);

  await page.route('**/api/settings', (route) => route.fulfill({ status: 500, json: {} }));
  await button('Continue').click();
  await page.getByText('Failed to save API keys').waitFor();
  await page.unrouteAll();
  await button('Continue').click();
  await page.getByLabel('Your name').fill('Robin');
  await button('Back').click();
  await expect.poll(() => keyField('OpenAI').inputValue()).toBe(` ${KEY} `);
  expect(storedKey()).toBe(KEY);

  await keyField('OpenAI').fill('');
  await vi.waitFor(() => expect(storedKey()).toBe(''));
  await button('Skip for now').click();
  await expect.poll(() => page.getByLabel('Your name').inputValue()).toBe('Robin');
});

test('a set-up that was broken off goes on by keyboard alone, up to the home screen', async () => {
  // Choices that have come along with a backup.
  const choices = { autoUpdateEnabled: false, crossConversationMemory: { enabled: false } };
  await host.settings.saveSettings({ openaiApiKey: KEY, ...choices });
  await page.reload();
  const reach = (target: Locator) => target.and(page.locator(':focus')).waitFor();

  await reach(button('Get Started'));
  await page.keyboard.press('Enter');
  await page.getByText('Previously saved key detected').waitFor();
  await reach(keyField('Anthropic'));
  await page.keyboard.press('Enter');
  await reach(page.getByLabel('Your name'));
  await page.keyboard.type('Robin Hale');
  await page.keyboard.press('Tab');
  await page.keyboard.type('Luthier');
  await page.keyboard.press('Enter');
  await reach(button('Open Kestrelbay'));
  await page
    .getByText('as you have switched recall off. Kestrelbay checks for a new version only when you ask')
    .waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: /^Welcome.* Robin Hale$/ }).waitFor();

  const identity = await readFile(join(folder, 'data/users/robin/profile/identity.json'), 'utf8');
  expect(JSON.parse(identity)).toEqual({ name: 'Robin Hale', profession: 'Luthier' });
  const settings = await readFile(join(folder, 'application/settings.json'), 'utf8');
  expect(JSON.parse(settings)).toMatchObject({ setupCompleted: true });
  expect(settings).not.toContain(KEY);

  await page.reload();
  await page.getByRole('heading', { name: /^Welcome.* Robin Hale$/ }).waitFor();
});
