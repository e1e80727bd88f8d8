import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { getPatienceMs } from '../patience.js';

const FOR_EVER_MS = 1e9;
/** What speaks as the assistant. */
const ASSISTANT = 'claude-sonnet-4-6';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({
  settings: { anthropicApiKey: 'sk-ant-test', googleApiKey: 'AIza-test' },
});
const folder = join(server.profileDir, 'memories', 'global');
await mkdir(folder, { recursive: true });
const content = `User: What is our boat called?\n\nAssistant: ${'She is called Tern, after an inn. '.repeat(9)}`;
const memory = { id: 'm1', type: 'conversation', timestamp: '2026-01-05T12:00:00Z', content, tags: [] };
await writeFile(join(folder, '2026-01.jsonl'), `${JSON.stringify(memory)}\n`);

// A job that waits for its model as long as the tests need it.
const PHASE = 'Phase 2: LLM quality scoring';
provider.reply('', { to: 'google', delayMs: FOR_EVER_MS });
await server.post('/jobs/start', { type: 'dream-cycle' });
const first = await openInterface({ shell: server.host.shell, url: server.url });

const panelOf = (page: Page) => page.getByRole('dialog', { name: 'Lumora global chat' });
const countAnswers = () => provider.requests.filter(({ model }) => model === ASSISTANT).length;

async function watchJobs(page: Page): Promise<void> {
  await page.bringToFront();
  await page.getByRole('button', { name: 'Tasks', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Background' }).click();
  await page.getByText(PHASE, { exact: true }).first().waitFor();
}

async function ask(page: Page): Promise<void> {
  await page.bringToFront();
  await page.getByRole('button', { name: 'Lumora', exact: true }).click();
  const box = panelOf(page).getByRole('textbox');
  await box.fill('What is our boat called?');
  await box.press('Enter');
}

test('a window that was cut off for a while tells the story of a job once', async () => {
  const page = await first.context().newPage();
  let cutOff = () => {};
  await page.routeWebSocket('**/shell/events', (connection) => {
    connection.connectToServer();
    cutOff = () => void connection.close();
  });
  await page.goto(first.url());
  await watchJobs(page);
  await page.getByText('Console', { exact: true }).click();
  const log = page.getByRole('log', { name: 'Console' });
  cutOff();
  await log.getByText('[stream closed]').waitFor();
  await log.getByText('[stream closed]').waitFor({ state: 'detached' });
  await expect.poll(() => log.getByText(PHASE).count()).toBe(1);
  await page.close();
});

test('with five windows, four answers and a job under way, every window still reaches the server', async () => {
  const windows = [first];
  while (windows.length < 5) {
    const next = await first.context().newPage();
    await next.goto(first.url());
    windows.push(next);
  }
  for (const page of windows) await watchJobs(page);

  for (const page of windows.slice(0, 4)) {
    const before = countAnswers();
    provider.reply('She is called…', { to: ASSISTANT, pauseMs: FOR_EVER_MS });
    await ask(page);
    await vi.waitUntil(() => countAnswers() > before);
  }
  provider.reply('She is called Tern.', { to: ASSISTANT });
  await ask(windows[4]!);

  const asked = windows.map((page) =>
    page.evaluate(
      (patienceMs) =>
        fetch('/api/settings', { signal: AbortSignal.timeout(patienceMs) }).then(({ ok }) => ok),
      getPatienceMs(),
    ),
  );
  expect(await Promise.all(asked)).toEqual([true, true, true, true, true]);
  expect(countAnswers()).toBe(4);

  // A window that goes leaves its place to the answer that waits.
  await first.close();
  await panelOf(windows[4]!).getByText('She is called Tern.').waitFor();
});
