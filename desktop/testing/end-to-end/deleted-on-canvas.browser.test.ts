import { afterAll, expect, test } from 'vitest';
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

async function readTalk(): Promise<ConversationText['messages']> {
  const { conversations }: PastConversations = (await server.get('/past-conversations')).body;
  if (!conversations[0]) return [];
  return (await server.get(`/past-conversations/${conversations[0].id}`)).body.messages ?? [];
}

test('what is deleted on a canvas leaves the memory with it, and comes back with it', async () => {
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
  const listTold = async () => (await readTalk()).map(({ text }) => text);
  const all = ['Yes', NOON, 'Yes', 'Fine.', 'Yes', PIER];
  await expect.poll(listTold).toEqual(all);
  const shown = await Promise.all(
    (await readTalk()).map(({ nodeIds }) => page.locator(`[data-id="${nodeIds![0]}"]`).textContent()),
  );
  expect(shown.map((text, place) => text!.includes(all[place]!))).toEqual(all.map(() => true));
  expect(new Set((await readTalk()).map(({ nodeIds }) => nodeIds![0])).size).toBe(6);

  await nodeWith(page, PIER).click({ position: { x: 8, y: 8 } });
  await page.keyboard.press('Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(listTold).toEqual(all.slice(0, 4));
  await page.keyboard.press('Control+z');
  await expect.poll(listTold).toEqual(all);
});
