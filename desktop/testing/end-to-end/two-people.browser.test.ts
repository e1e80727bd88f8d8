import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { openPage } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';
import { ask, nodeWith } from './canvas-user.js';

const folder = await mkdtemp(join(tmpdir(), 'two-people-'));
const home = await moveInto(folder);
for (const id of ['alice', 'bob']) await mkdir(join(home.dataRoot, 'users', id), { recursive: true });
const provider = await startFakeProvider();
let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.quit();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

/** Opens the application with this person's profile, in the browser that both use. */
async function open(activeProfileId: string, browser?: BrowserContext) {
  await application?.quit();
  const settings = {
    ...{ activeProfileId, setupCompleted: true, configurationComplete: true },
    ...{ lumoraChatOpenOnStartup: false, autoProcessOnStartup: false, anthropicApiKey: 'sk-ant-test' },
  };
  await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify(settings));
  application = startBuiltApplication(home, provider.env);
  const address = await application.findWindow();
  const page = browser ? await browser.newPage() : await openPage();
  await page.goto(address);
  return page;
}

async function openGarden(page: Page): Promise<void> {
  const api = await application!.connect();
  const projects: unknown[] = await (await api('/projects/list')).json();
  if (projects.length === 0) {
    await api('/projects/create', { projectName: 'Garden' });
    await page.reload();
  }
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByPlaceholder(/^Type your message/).last().waitFor();
}

const readGarden = (id: string) =>
  readFile(join(home.dataRoot, 'users', id, 'memories/Kestrelbay/source/garden.json'), 'utf8');

test('two people with a project of one name never meet in it, whatever tabs are left open', {
  timeout: 240_000,
}, async () => {
  const first = await open('alice');
  const browser = first.context();
  await openGarden(first);
  const leftOver = await browser.newPage();
  // It hears nothing of other tabs, as if the computer had just woken up.
  await leftOver.addInitScript("addEventListener('storage', (event) => event.stopImmediatePropagation())");
  await leftOver.goto(first.url());
  await openGarden(leftOver);
  provider.reply('Roses like clay.');
  await ask(leftOver, 'Where do roses grow?');
  await nodeWith(leftOver, 'Roses like clay.').waitFor();

  const bob = await open('bob', browser);
  await ask(leftOver, 'And what about my secret bed of tulips?');
  await leftOver.waitForTimeout(5000);
  await openGarden(bob);
  await bob.waitForTimeout(5000);
  console.log(await bob.locator('.react-flow__node').allInnerTexts());
  console.log(await readGarden('bob').catch(String));
  console.log(await leftOver.locator('body').innerText());
  await vi.waitFor(async () => expect(await readGarden('bob')).not.toMatch(/Roses|tulips/i));
});
