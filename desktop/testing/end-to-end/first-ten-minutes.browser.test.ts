import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { openPage } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';
import { ask, createProject, dropFile, expectInSight, nodeWith } from './canvas-user.js';

const KEY = 'sk-ant-test-4711';

const folder = await mkdtemp(join(tmpdir(), 'road-'));
const home = await moveInto(folder);
const PROFILE_DIR = join(home.dataRoot, 'users', 'alice');
const GRAPH = ['memories', 'Kestrelbay', 'source', 'trip-to-norway.json'];
const provider = await startFakeProvider();
let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.quit();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

const readStored = (...path: string[]) => readFile(join(PROFILE_DIR, ...path), 'utf8');

/** Opens the application as its user finds it in a small window. */
async function start(): Promise<Page> {
  application = startBuiltApplication(home, provider.env);
  const page = await openPage();
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto(await application.findWindow());
  return page;
}

test('the first ten minutes: from an empty home folder to a conversation that is remembered', {
  timeout: 240_000,
}, async () => {
  let page = await start();
  await page.getByPlaceholder('New profile name').fill('Alice');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Load' }).first().click();
  await page.getByRole('button', { name: 'Get Started' }).click();
  await page.getByPlaceholder('sk-ant-…').fill(KEY);
  await page.getByPlaceholder('sk-…').fill('sk-test-4712');
  await page.getByText('Anthropic accepts this key').waitFor();
  await page.getByText('OpenAI accepts this key').waitFor();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByLabel('Your name').waitFor();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Start a conversation' }).click();
  // Who only wants to talk can write at once; this user has plans.
  await page.getByPlaceholder('Message Claude...').waitFor();
  await page.getByRole('button', { name: 'Canvas' }).click();
  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'New Project' }).first().click();
  await createProject(page, 'Trip to Norway');

  provider.reply('Three calm days: Bryggen, the fjord ferry at nine, and the islands by bus.');
  await ask(page, 'Plan three days around Bergen for me, please. I get seasick easily.');
  await expectInSight(nodeWith(page, 'Three calm days'));

  provider.reply('The ferry sails in winter too, but the sea is rough.');
  await ask(page, 'I travel in January. Is the ferry a good idea then?');
  await expectInSight(nodeWith(page, 'the sea is rough'));

  provider.reply('Then stay on land: the train to Voss passes the same fjords.');
  // By keyboard, since the question may have made room for its answer and lie above what is in sight.
  await page.getByRole('button', { name: 'Retry as new branch' }).last().press('Enter');
  const otherAnswer = nodeWith(page, 'the train to Voss');
  await expectInSight(otherAnswer);

  await otherAnswer.getByRole('button', { name: 'GPT' }).click();
  provider.reply('I agree with Claude: the train never rocks.', { to: 'openai' });
  await ask(page, 'Do you see it the same way?');
  await expectInSight(nodeWith(page, 'the train never rocks'));
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain('[Claude]: Then stay on land');

  const list = { filePath: 'packing-list.md', content: '# Packing list\n\n- Ginger tablets\n' };
  provider.reply([{ tool: 'memory-search', arguments: { query: 'seasick Bergen' } }]);
  provider.reply([{ tool: 'write_file_content', arguments: list }]);
  provider.reply([{ tool: 'read_file_content', arguments: { filePath: list.filePath } }]);
  provider.reply('Your list is written.');
  await ask(page, 'Write a packing list into the project, please.');
  await expectInSight(nodeWith(page, 'Your list is written.'));
  const [found, , read] = provider.requests.slice(-3).map(({ body }) => JSON.stringify(body.messages));
  expect(found).toContain('I get seasick easily.');
  expect(read).toContain('- Ginger tablets');

  const box = page.getByPlaceholder('Type your message to GPT...').last();
  await dropFile(box, 'hotels.md', 'Hotel Norge, by the station');
  await page.getByText('Hotel Norge, by the station').waitFor();
  provider.reply('Hotel Norge it is.');
  await ask(page, 'Which hotel suits me?');
  await expectInSight(nodeWith(page, 'Hotel Norge it is.'));
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain('Hotel Norge, by the station');

  // Without a pause: what is on the canvas now is stored before the application ends.
  await application!.quit();
  page = await start();
  // The assistant greets its user at every start.
  await page.getByRole('dialog', { name: 'Lumora global chat' }).press('Escape');
  await page.getByRole('button', { name: 'Trip to Norway' }).click();
  await page.getByText('Hotel Norge it is.').waitFor({ state: 'attached' });
  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'New Project' }).first().click();
  await createProject(page, 'Boats');
  provider.reply('You get seasick easily.');
  await ask(page, 'What did I tell you about being seasick?');
  await expectInSight(nodeWith(page, 'You get seasick easily.'));
  expect(JSON.stringify(provider.requests.at(-1)?.body.system)).toContain('I get seasick easily.');

  await application!.quit();
  await expect.poll(() => readStored('projects', 'trip-to-norway', 'packing-list.md')).toBe(list.content);
  await expect
    .poll(() => readStored('projects', 'trip-to-norway', 'context', 'hotels.md'))
    .toContain('Hotel Norge');
  const { nodes } = JSON.parse(await readStored(...GRAPH));
  expect(nodes.filter(({ type }: { type: string }) => type.endsWith('Response'))).toHaveLength(6);
  const conversations = join('memories', 'Kestrelbay', 'conversations');
  const shards = await readdir(join(PROFILE_DIR, conversations));
  const lines = (await Promise.all(shards.map((name) => readStored(conversations, name)))).join('').trim();
  expect(lines.split('\n').map((line) => JSON.parse(line).type)).toContain('conversation');
  expect(await readFile(join(home.userDataDir, 'settings.json'), 'utf8')).not.toContain(KEY);
});
