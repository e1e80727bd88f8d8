import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { ask, createProject } from './canvas-user.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({ settings: { anthropicApiKey: 'sk-ant-test' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });

/** Of four minutes, at fifty words a second: on a busy machine a shorter one would end before it is stopped. */
const STORY = Array.from({ length: 12_000 }, (_, index) => `word${index} `).join('');

const answerOn = (window: Page) => window.locator('.react-flow__node-claudeResponse');
const countWords = async (window: Page) =>
  Number(/word(\d+)\D*$/.exec(await answerOn(window).locator('.nowheel').first().innerText())?.[1]);
const openProject = (window: Page) => window.getByRole('button', { name: 'Continue' }).click();

/** A profile's memories are text files. */
async function readMemories(): Promise<string> {
  const folder = join(server.profileDir, 'memories');
  const files = (await readdir(folder, { recursive: true })).filter((name) => name.endsWith('.jsonl'));
  return (await Promise.all(files.map((name) => readFile(join(folder, name), 'utf8')))).join();
}

test('a long answer is read while it is written: after a reload, in another window, and until it is stopped', async () => {
  await page.getByRole('button', { name: 'New Project' }).first().click();
  await createProject(page, 'Saga');
  provider.reply(STORY, { pauseMs: 20 });
  await ask(page, 'Tell me a saga');
  await answerOn(page).getByText('word9 ').waitFor();

  const second = await page.context().newPage();
  await second.goto(page.url());
  await openProject(second);
  await answerOn(second).getByText('word9 ').waitFor();
  const seen = await countWords(second);
  await vi.waitUntil(async () => (await countWords(second)) > seen);

  await page.getByRole('button', { name: 'Classic', exact: true }).click();
  const article = page.getByRole('article', { name: 'Claude' });
  const length = (await article.innerText()).length;
  await vi.waitUntil(async () => (await article.innerText()).length > length + 50);
  await page.getByRole('button', { name: 'Canvas', exact: true }).click();

  const before = await countWords(page);
  await page.reload();
  await openProject(page);
  await vi.waitUntil(async () => (await countWords(page)) > before);

  // The other window goes on alone.
  const left = await countWords(page);
  await page.close();
  await vi.waitUntil(async () => (await countWords(second)) > left + 100);
  await answerOn(second).getByTitle('Cancel streaming').click();
  await answerOn(second).getByText('Stopped here.').waitFor();
  expect(await countWords(second)).toBeLessThan(11_999);
  await expect.poll(readMemories).toContain('The user stopped this answer before its end');
  expect(provider.requests).toMatchObject([{ cancelled: true }]);
});
