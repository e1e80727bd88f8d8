import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import type { Page } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { DEFAULT_PORT, holdAvailablePort } from '../../lifecycle/find-available-port.js';
import { openPage } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';
import { ask, nodeWith } from './canvas-user.js';

const folder = await mkdtemp(join(tmpdir(), 'two-people-'));
const home = await moveInto(folder);
const dirOf = (person: string) => join(home.dataRoot, 'users', person);
for (const person of ['alice', 'bob']) await mkdir(dirOf(person), { recursive: true });
const provider = await startFakeProvider();
let application: BuiltApplication | undefined;
let port: number | undefined;
afterAll(async () => {
  await application?.quit();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

/** Opens the application with this person's profile. The other one's tabs stay as they are. */
async function open(activeProfileId: string, page: Page): Promise<Page> {
  await application?.quit();
  const settings = {
    ...{ activeProfileId, setupCompleted: true, configurationComplete: true },
    ...{ lumoraChatOpenOnStartup: false, autoProcessOnStartup: false, anthropicApiKey: 'sk-ant-test' },
  };
  await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify(settings));
  // It takes the first port that is free, and only pages of one port can meet. Other tests may have left one before it.
  const earlier = Array.from({ length: (port ?? DEFAULT_PORT) - DEFAULT_PORT }, (_, place) =>
    holdAvailablePort(DEFAULT_PORT + place, 1).catch(() => null),
  );
  const held = await Promise.all(earlier);
  application = startBuiltApplication(home, provider.env);
  const address = await application.findWindow();
  for (const each of held) each?.release();
  port ??= Number(new URL(address).port);
  await page.goto(address);
  return page;
}

async function openGarden(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Continue' }).click();
  await page
    .getByPlaceholder(/^Type your message/)
    .last()
    .waitFor();
}

const sharesStorage = (one: Page, other: Page) => new URL(one.url()).origin === new URL(other.url()).origin;

const readGarden = (person: string) =>
  readFile(join(dirOf(person), 'memories', 'Kestrelbay', 'source', 'garden.json'), 'utf8');

const assistants: Client[] = [];
afterAll(() => Promise.all(assistants.map((assistant) => assistant.close())));

/** What a coding assistant that runs this program is told by its tool. */
async function connectAssistant(program: string, env: Record<string, string> = {}) {
  const assistant = new Client({ name: 'assistant', version: '1.0.0' });
  const args = [join(process.env.BUILT_APPLICATION!, program)];
  const environment = { KESTRELBAY_DATA_ROOT: home.dataRoot, ...env };
  await assistant.connect(
    new StdioClientTransport({ command: process.execPath, args, env: environment, stderr: 'ignore' }),
  );
  assistants.push(assistant);
  return async (name: string, parameters: object) =>
    JSON.stringify(await assistant.callTool({ name, arguments: { ...parameters } }));
}

test('two people with a project of one name never meet in it, whatever tabs and assistants go on', {
  timeout: 240_000,
}, async ({ skip }) => {
  const first = await openPage();
  const browser = first.context();
  for (const person of ['bob', 'alice']) {
    await open(person, first);
    await (await application!.connect())('/projects/create', { projectName: 'Garden' });
  }
  await first.reload();
  await openGarden(first);
  const leftOver = await browser.newPage();
  // It hears nothing of other tabs, as if the computer had just woken up.
  await leftOver.addInitScript("addEventListener('storage', (event) => event.stopImmediatePropagation())");
  await leftOver.goto(first.url());
  await openGarden(leftOver);
  provider.reply('Roses like clay.');
  await ask(leftOver, 'Where do roses grow?');
  await nodeWith(leftOver, 'Roses like clay.').waitFor();
  const bridge = await connectAssistant('desktop/mcp-bridge/index.js');
  const archive = await connectAssistant('dist/desktop/memory-search.js', {
    KESTRELBAY_MEMORY_PATH: join(dirOf('alice'), 'memories'),
  });
  expect(await archive('memory-info', {})).not.toContain('is closed');

  const ofBob = await open('bob', await browser.newPage());
  skip(!sharesStorage(ofBob, leftOver), 'Another application has taken the port');
  await ofBob.getByRole('button', { name: 'Continue' }).waitFor();
  await leftOver.getByRole('button', { name: 'OK' }).click();
  await leftOver.getByRole('button', { name: '+ Memo' }).click();
  await leftOver.getByText('Not saved').first().waitFor();
  await openGarden(ofBob);
  await ofBob.getByRole('button', { name: '+ Claude' }).click();
  await vi.waitFor(async () => expect(await readGarden('bob')).toContain('"saves"'));
  expect(await readGarden('bob')).not.toMatch(/roses|"memo"/i);
  // The tab that could hear shows what is open now.
  await first.getByTitle('bob').waitFor();

  const decision = { topic: 'Hedge', choice: 'Yew', rationale: 'Slow' };
  expect(await bridge('kestrelbay_log_decision', decision)).toContain('is closed');
  expect(await archive('memory-info', {})).toContain('is closed');

  const ofAlice = await open('alice', await browser.newPage());
  skip(!sharesStorage(ofAlice, leftOver), 'Another application has taken the port');
  await openGarden(ofAlice);
  // What could not be saved was kept for her.
  await vi.waitFor(async () => expect(await readGarden('alice')).toMatch(/"memo"/));
  expect(await bridge('kestrelbay_log_decision', decision)).not.toContain('is closed');
});
