import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ConversationText, PastConversations } from '#shared/memory/past-conversations.js';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { ask, createProject, nodeWith } from './canvas-user.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({ settings: { anthropicApiKey: 'sk-ant-test' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });

const NOON = 'Then the boat leaves at noon.';
const PIER = 'Then we meet at the pier.';
const ALL = ['Yes', NOON, 'Yes', 'Fine.', 'Yes', PIER];

async function readTalk(): Promise<ConversationText['messages']> {
  const { conversations }: PastConversations = (await server.get('/past-conversations')).body;
  if (!conversations[0]) return [];
  return (await server.get(`/past-conversations/${conversations[0].id}`)).body.messages ?? [];
}

const listTold = async () => (await readTalk()).map(({ text }) => text);
const click = (name: string) => page.getByRole('button', { name, exact: true }).click();
const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();

async function findTraces(word: string): Promise<string[]> {
  const entries = await readdir(server.host.dataRoot, { recursive: true, withFileTypes: true });
  const paths = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  const contents = await Promise.all(paths.map((path) => readFile(path, 'latin1').catch(() => '')));
  return paths.filter((_, place) => contents[place]!.includes(word));
}

beforeAll(async () => {
  await page.getByRole('button', { name: 'New Project', exact: true }).first().click();
  await createProject(page, 'Sea');
  for (const answer of [NOON, 'Fine.', PIER]) {
    provider.reply(answer);
    await ask(page, 'Yes');
    await nodeWith(page, answer).waitFor();
    await page
      .getByPlaceholder(/^Type your message/)
      .last()
      .waitFor();
  }
});

test('what is deleted on a canvas leaves the memory with it, and comes back with it', async () => {
  await expect.poll(listTold).toEqual(ALL);
  // The canvas is saved a moment later.
  const countNodes = async () => new Set((await readTalk()).map(({ nodeIds }) => nodeIds?.[0])).size;
  await expect.poll(countNodes).toBe(6);
  const nodes = (await readTalk()).map(({ nodeIds }) => page.locator(`[data-id="${nodeIds![0]}"]`));
  const shown = await Promise.all(nodes.map((node) => node.textContent()));
  expect(shown.map((text, place) => text!.includes(ALL[place]!))).toEqual(ALL.map(() => true));

  // First the answer, then its question: with that alone, the answer is not back.
  for (const node of nodes.slice(4).reverse()) {
    await node.click({ position: { x: 8, y: 8 } });
    const sure = page.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true });
    // Right after a deletion, the key does nothing.
    const press = () => page.keyboard.press('Delete').then(() => sure.isVisible());
    await expect.poll(press).toBe(true);
    await sure.click();
    await node.waitFor({ state: 'detached' });
    await expect.poll(listTold).toEqual(ALL.slice(0, 4));
  }
  const remembered = page.waitForResponse((response) => response.url().endsWith('/turns/remember'));
  await page.keyboard.press('Control+z');
  await remembered;
  expect(await listTold()).toEqual(ALL.slice(0, 4));
  await page.keyboard.press('Control+z');
  await expect.poll(listTold).toEqual(ALL);
});

test('in the chat, a question and a whole conversation go with one click, and come back with another', async () => {
  await click('Classic');
  const said = page.getByLabel('Conversation', { exact: true });
  const item = said.getByRole('listitem').filter({ hasText: 'Yes' }).nth(1);
  await item.hover();
  await item.getByRole('button', { name: 'Delete this question and its answer' }).click();
  await said.getByText('Fine.').waitFor({ state: 'detached' });
  await expect.poll(listTold).toEqual([...ALL.slice(0, 2), ...ALL.slice(4)]);
  await page.keyboard.press('Control+z');
  await said.getByText('Fine.').waitFor();
  await expect.poll(listTold).toEqual(ALL);

  await click('Yes');
  await choose('Delete this conversation');
  await said.getByText(PIER).waitFor({ state: 'detached' });
  await expect.poll(listTold).toEqual([]);
  await click('Take back');
  await said.getByText(PIER).waitFor();
  await expect.poll(listTold).toEqual(ALL);
});

test('an answer that is deleted while it comes is told to nobody, and comes back whole', async () => {
  await click('Canvas');
  const quay = 'It leaves from the old quay.';
  provider.reply(quay, { pauseMs: 1000 });
  await ask(page, 'From where?');
  await nodeWith(page, quay).click({ position: { x: 8, y: 8 } });
  await page.keyboard.press('Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
  await nodeWith(page, quay).waitFor({ state: 'detached' });
  await expect.poll(async () => (await server.get('/archived-memories?q=quay')).body.total).toBe(1);
  expect(await listTold()).toEqual(ALL);
  await page.keyboard.press('Control+z');
  await nodeWith(page, quay).waitFor();
  await expect.poll(listTold).toEqual([...ALL, 'From where?', quay]);
});

test('what is deleted for good in the Explorer is on no canvas, in no memory and on no disk', async () => {
  expect(await findTraces('at the pier')).not.toEqual([]);
  await click('Context');
  await choose('Explorer');
  await page.getByRole('grid', { name: 'Conversations' }).getByRole('row', { name: 'Yes' }).click();
  await click('Delete this conversation');
  await choose('Delete for good…');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete for good' }).click();
  await page.getByText('The conversation is deleted for good.').waitFor();
  expect(await listTold()).toEqual([]);
  await expect.poll(() => findTraces('at the pier')).toEqual([]);
});
