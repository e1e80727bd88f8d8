import { afterAll, beforeEach, expect, test } from 'vitest';
import { startTestServer } from '../../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../../desktop/testing/browser.js';
import { ask, nodeWith } from '../../../../../desktop/testing/end-to-end/canvas-user.js';
import { startFakeProvider } from '../../../../../desktop/testing/fake-provider.js';

const STORY = 'There was once a kingfisher who lived at the bay.';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({ settings: { anthropicApiKey: 'sk-ant-test' } });
await server.post('/projects/create', { projectName: 'Bay' });
const page = await openInterface({ shell: server.host.shell, url: server.url });
const address = page.url();

async function openCanvas(): Promise<void> {
  await page.goto(address);
  await page.getByRole('button', { name: 'Workspace' }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  await page.locator('.react-flow__node').first().waitFor();
}

const countAnswers = () => nodeWith(page, STORY).count();

beforeEach(provider.reset);

test.each([
  ['came while its window was closed', 2000, 4000],
  ['still comes', 6000, 0],
])('an answer that %s is there when the window is back', async (_case, delayMs, awayMs) => {
  await openCanvas();
  const before = await countAnswers();
  provider.reply(STORY, { delayMs });
  await ask(page, 'Tell me a story');
  await expect.poll(() => provider.requests.length).toBe(1);
  // The graph is saved a moment after its last change.
  await page.waitForTimeout(1000);
  await page.goto('about:blank');
  await page.waitForTimeout(awayMs);
  await openCanvas();
  await expect.poll(countAnswers).toBe(before + 1);
  await page
    .getByPlaceholder(/^Type your message/)
    .last()
    .waitFor();
  expect(await page.getByText('Try Again').count()).toBe(0);
  expect(provider.requests).toHaveLength(1);
});
