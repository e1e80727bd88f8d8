import { afterAll, beforeEach, expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { ask, nodeWith } from '#desktop/testing/end-to-end/canvas-user.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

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

const countMemories = async () =>
  (await server.get('/memory-search?q=kingfisher&mode=substring&collapse=0')).body.length;

test.each([
  ['came while its window was closed', true],
  ['still comes', false],
])('an answer that %s is there when the window is back', async (_case, isOver) => {
  await openCanvas();
  const before = await countAnswers();
  const answer = provider.hold(STORY);
  await ask(page, 'Tell me a story');
  await expect.poll(() => provider.requests.length).toBe(1);
  await page.goto('about:blank');
  if (isOver) {
    answer();
    await expect.poll(countMemories).toBeGreaterThan(0);
  }
  await openCanvas();
  answer();
  await expect.poll(countAnswers).toBe(before + 1);
  await page
    .getByPlaceholder(/^Type your message/)
    .last()
    .waitFor();
  await expect.poll(() => page.getByText('Try Again').count()).toBe(0);
  expect(provider.requests).toHaveLength(1);
});

test('who closes the application in the middle of an answer finds all that they have read', async () => {
  await openCanvas();
  const words = Array.from({ length: 500 }, (_, index) => `word${index}`);
  provider.reply(words.join(' '), { pauseMs: 20 });
  await ask(page, 'Tell me a longer one');
  await nodeWith(page, 'word9 ').waitFor();
  await page.evaluate(async () => {
    const work: unknown[] = [];
    const detail = { waitFor: (last: unknown) => work.push(last) };
    window.dispatchEvent(new CustomEvent('kestrelbay:closing', { detail }));
    await Promise.all(work);
  });
  expect(JSON.stringify((await server.get('/graph/bay')).body)).toContain('word9 ');
});
