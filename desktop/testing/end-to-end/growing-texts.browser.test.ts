import type { Page } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { createProject } from './canvas-user.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const settings = {
  anthropicApiKey: 'sk-ant-test',
  openaiApiKey: 'sk-test',
  preferredModel: 'claude-sonnet-5',
};
const server = await startTestServer({ settings });
const page = await openInterface({ shell: server.host.shell, url: server.url });
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Of a minute, at fifty words a second. */
const STORY = Array.from({ length: 3000 }, (_, index) => `word${index} `).join('');
const LIVE = { pauseMs: 20 };

test('a roundtable is read while it is written, goes on after a reload, and ends with Stop', async () => {
  await button('New Project').first().click();
  await createProject(page, 'Saga');
  provider.reply('Sail.', { to: 'anthropic' });
  provider.reply(STORY, { ...LIVE, to: 'openai' });
  await page.getByRole('tab', { name: 'Creative' }).click();
  await button('+ Roundtable').click();
  await page.getByPlaceholder(/Orchestrator Roundtable/).fill('Row or sail?');
  await button('Send to Roundtable').click();
  const table = page.locator('.react-flow__node-enhancedLumoraResponse');
  await table.getByText('word9 ').waitFor();
  const countWords = async () => Number(/.*word(\d+)/s.exec(await table.innerText())?.[1]);

  const before = await countWords();
  await page.reload();
  await button('Continue').click();
  await vi.waitUntil(async () => (await countWords()) > before);
  await table.getByText('Sail.').waitFor();

  await table.getByTitle('Cancel streaming run').click();
  await table.getByText('Canceled').waitFor();
  expect(await countWords()).toBeGreaterThan(before);
  await vi.waitUntil(() => provider.requests.some(({ cancelled }) => cancelled));
  // Nobody brings half answers together,
  expect(provider.requests).toHaveLength(2);
  // unless the user wants it. That can be read along and stopped as well.
  provider.reply(`They sail. ${STORY}`, LIVE);
  await button('Regenerate synthesis').click();
  await table.getByText('They sail.').waitFor();
  await page.reload();
  await button('Continue').click();
  await table.getByText('They sail.').waitFor();
  await table.getByRole('button', { name: 'Stop' }).click();
  await vi.waitUntil(() => provider.requests[2]?.cancelled);
  await table.getByText('They sail.').waitFor({ state: 'detached' });
  await expect.poll(() => button('Regenerate synthesis').isEnabled()).toBe(true);
});

test('a draft is read while it is written, in every window, and what has come of it stays', async () => {
  const openStudio = async (window: Page) => {
    await window.getByRole('button', { name: 'Content', exact: true }).click();
    await window.getByRole('menuitem', { name: /Writing/ }).click();
  };
  await openStudio(page);
  await button('New blog post').click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Lighthouses');
  provider.reply(`# Lighthouses\n\n${STORY}`, LIVE);
  await button('Draft').click();
  await page.getByText('word9 ').waitFor();
  const second = await page.context().newPage();
  await second.goto(page.url());
  await openStudio(second);
  await second.getByText('Lighthouses').first().click();
  await second.getByText('word99 ').waitFor();
  await second.getByRole('button', { name: 'Stop' }).click();
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await draft.getByText('word99 ').waitFor();
  await expect.poll(() => draft.innerText()).not.toContain('word2999');

  // The text that is there is worth more than half of another one, which the history keeps.
  provider.reply('Towers of light. '.repeat(99), { ...LIVE, cutOff: true });
  await button('Draft').click();
  await button('Write another').click();
  await page.getByRole('alert').first().waitFor();
  await draft.getByText('word99 ').waitFor();
  const pieces = await server.get('/content/pieces');
  const { body } = await server.get(`/content/pieces/${pieces.body.pieces[0].id}`);
  expect(JSON.stringify(body)).toContain('Towers of light. Towers of light.');
});
