import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { ask, nodeWith } from '#desktop/testing/end-to-end/canvas-user.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';

const ADVICE = 'Take the night train to Lisbon, and pack a raincoat for the hills.';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({
  settings: { anthropicApiKey: 'sk-ant-test', openaiApiKey: 'sk-test' },
});

const input = (id: string, type: string, x: number): CanvasNode => ({
  id,
  type,
  position: { x, y: 0 },
  data: { label: 'Your turn...', interactionState: 'ready' },
});

/** The lines of the conversation's memories. */
async function readMemories(): Promise<{ content: string; tags: string[] }[]> {
  const folder = join(server.profileDir, 'memories', 'Kestrelbay', 'conversations');
  const files = await Promise.all(
    (await readdir(folder)).map((name) => readFile(join(folder, name), 'utf8')),
  );
  return files.flatMap((text) => text.split('\n').filter(Boolean)).map((line) => JSON.parse(line));
}

const openCanvas = async (page: Page, address: string) => {
  await page.goto(address);
  await page.getByRole('button', { name: 'Workspace' }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  await page.locator('.react-flow__node').first().waitFor();
};

test('an answer that is sent on stays the words of its model, wherever it is told again', async () => {
  const { body: project } = await server.post('/projects/create', { projectName: 'Trip' });
  const edge = { id: 'on', source: 'first', target: 'second', data: { autoForward: true } };
  const nodes = [input('first', 'claudeInput', 0), input('second', 'gptInput', 700)];
  await server.post('/persist-graph', { graphId: project.primaryGraphId, graph: { nodes, edges: [edge] } });
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  const address = page.url();
  await openCanvas(page, address);
  provider.reply(ADVICE, { to: 'anthropic' });
  provider.reply('A fine plan for the spring.', { to: 'openai' });
  await page.locator('[data-id="first"]').getByRole('textbox').fill('How do I get to Lisbon?');
  await page.keyboard.press('Enter');
  await nodeWith(page, 'A fine plan for the spring.').first().waitFor();

  // Of each turn there is the whole, and its two messages.
  await expect.poll(readMemories, { timeout: 20_000 }).toHaveLength(6);
  const asAdvice = (await readMemories()).filter(
    ({ content, tags }) =>
      content.startsWith(`User: ${ADVICE}`) || (content === ADVICE && tags.includes('speaker:user')),
  );
  expect(asAdvice.map(({ tags }) => tags.includes('actor:unknown-ai'))).toEqual([true, true]);

  await expect.poll(readSavedAuthor).toBe('claude');
  await openCanvas(page, address);
  await page.locator('[data-id="second"]').getByText('Claude · Sent to GPT').waitFor();
  provider.reply('It rains less in May.', { to: 'openai' });
  await ask(page, 'Which month?');
  await nodeWith(page, 'It rains less in May.').first().waitFor();
  expect(JSON.stringify(provider.requests.at(-1)!.body)).toContain(
    `(source: claude), not by the user.]\\n\\n${ADVICE}`,
  );
  await page.getByRole('button', { name: 'Classic', exact: true }).click();
  await page.getByText('Claude', { exact: true }).waitFor();

  async function readSavedAuthor() {
    const { body } = await server.get(`/graph/${project.primaryGraphId}`);
    return body.graph.nodes.find(({ id }: CanvasNode) => id === 'second').data.source;
  }
});
