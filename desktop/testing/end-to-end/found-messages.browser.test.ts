import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { createTestConversation } from '../../../src/backend/server/utils/importers/chatgpt/test-exports.js';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({ settings: { anthropicApiKey: 'sk-ant-test' } });

async function post(path: string, content: object) {
  const { status, body } = await server.post(path, content);
  expect(status, path).toBeLessThan(300);
  return body;
}

const RAIN = 'It rains on the harbour, and the boats lie still. '.repeat(50);
/** After the first answer, the user has gone on in two ways. The searched words stand on the older one. */
const TURNS = [
  { id: 'a', after: '', question: 'When does the tide turn?', answer: `At five. ${RAIN}` },
  { id: 'b', after: 'a', question: 'Who sails the zeppelin?', answer: `Nobody. ${RAIN}` },
  { id: 'c', after: 'b', question: 'Why so?', answer: `Walruses sail nothing at all. ${RAIN}` },
  { id: 'd', after: 'c', question: 'And then?', answer: `Then it is winter. ${RAIN}` },
  { id: 'e', after: 'a', question: 'And tomorrow?', answer: `At six. ${RAIN}` },
  { id: 'f', after: 'e', question: 'And on Sunday?', answer: `At seven. ${RAIN}` },
];
const timeOf = (place: number) => new Date(Date.UTC(2026, 4, 4, 12, place)).toISOString();

const { id: projectId, primaryGraphId: graphId } = await post('/projects/create', { projectName: 'Sea' });
await post('/persist-graph', {
  graphId,
  graph: {
    nodes: TURNS.flatMap(({ id, question, answer }, place): object[] => {
      const [x, timestamp] = [place > 3 ? 900 : 0, timeOf(place)];
      const sent = { userMessage: question, interactionState: 'sent', timestamp, turnIds: [id] };
      return [
        { id: `q-${id}`, type: 'claudeInput', position: { x, y: place * 1400 }, data: sent },
        {
          id: `a-${id}`,
          type: 'claudeResponse',
          position: { x, y: place * 1400 + 300 },
          data: { content: answer, timestamp, turnId: id },
        },
      ];
    }).concat({
      ...{ id: 'note', type: 'textContextBlock', position: { x: 4000, y: 0 } },
      data: { content: 'The pelican has the key.' },
    }),
    edges: TURNS.flatMap(({ id, after }) => [
      ...(after ? [{ id: `to-${id}`, source: `a-${after}`, target: `q-${id}` }] : []),
      { id: `in-${id}`, source: `q-${id}`, target: `a-${id}` },
    ]),
  },
});
for (const [place, { id, question, answer }] of TURNS.entries()) {
  const [timestamp, extraTags] = [timeOf(place), [`turn:${id}`]];
  const lines = [
    { speaker: 'user', text: question, timestamp, extraTags },
    { speaker: 'assistant', text: answer, timestamp, extraTags },
  ];
  await post('/transcripts/append', { projectId, graphId, lines });
}
const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('heading', { name: /Welcome/ }).waitFor();

async function openScreen(view: string): Promise<void> {
  await page.evaluate((view) => {
    window.dispatchEvent(new CustomEvent('kestrelbay:switch-view', { detail: { view } }));
  }, view);
}

async function expectOnScreen(message: Locator): Promise<void> {
  await message.waitFor();
  await vi.waitFor(async () => {
    const { y, height } = (await message.boundingBox())!;
    expect(y + height).toBeGreaterThan(130);
    expect(y).toBeLessThan(860);
  });
}

/** Each leads from a search to the message with these words. */
const SEARCHES: Record<string, (words: string) => Promise<void>> = {
  async Projects(words) {
    await openScreen('projectManager');
    await page.getByRole('searchbox').first().fill(words);
    await page.getByText(words).last().click();
  },
  Explorer: openFromExplorer,
  async Home(words) {
    const [source] = (await server.get(`/memory-search?${new URLSearchParams({ q: words })}`)).body;
    const insight = {
      id: 'i1',
      content: 'You like the sea.',
      sourceMemoryIds: [source.id],
      sourceKeystoneIds: [],
    };
    const answers = {
      today: { state: 'revealed', insight },
      'provenance/i1': { sources: [source], keystones: [] },
    };
    for (const [path, json] of Object.entries(answers)) {
      await page.route(`**/api/daily-insight/${path}`, (route) => route.fulfill({ json }));
    }
    // What was asked for on the last visit is still known.
    await page.reload();
    await page.getByRole('button', { name: /^Drawn from 1 memory/ }).click();
    await page.getByRole('button', { name: 'Open conversation' }).click();
  },
};

async function openFromExplorer(words: string): Promise<void> {
  await openScreen('context');
  await page.getByLabel('Search your memories').fill(words);
  const results = page.getByRole('listitem').filter({ hasText: words });
  await results.getByRole('button', { name: 'Open conversation' }).first().click();
}

test.each(['Canvas', 'Classic'].flatMap((view) => Object.keys(SEARCHES).map((search) => ({ view, search }))))(
  'what $search finds opens at its own message in $view',
  async ({ view, search }) => {
    await openScreen('flows');
    await page.getByRole('button', { name: view, exact: true }).click();
    const shown = (text: string) =>
      (view === 'Canvas' ? page.locator('.react-flow__node') : page.locator('[data-message]')).filter({
        hasText: text,
      });
    for (const words of ['zeppelin', 'Walruses sail']) {
      await SEARCHES[search]!(words);
      await expectOnScreen(shown(words));
    }
  },
);

test('a note opens on the canvas, also for those who read in Classic', async () => {
  await openScreen('flows');
  await page.getByRole('button', { name: 'Classic', exact: true }).click();
  await SEARCHES.Projects!('pelican');
  await expectOnScreen(page.locator('.react-flow__node').filter({ hasText: 'pelican' }));
});

test('a to-do is found among many, also when it is done', async () => {
  const { todo } = await post('/todos', { text: 'Feed the heron', notes: 'It likes eels.' });
  await post(`/todos/${todo.id}/complete`, {});
  for (let number = 0; number < 30; number++) await post('/todos', { text: `Knot ${number}` });
  await openScreen('context');
  await page.getByLabel('Search your memories').fill('eels');
  await page.getByRole('listitem').getByRole('button', { name: 'Open', exact: true }).click();
  await expectOnScreen(page.getByRole('listitem').filter({ hasText: 'Feed the heron' }));
  expect(await page.getByText(/^Knot/).count()).toBe(0);
});

test('what was said to Lumora opens in her panel', async () => {
  const headers = { 'content-type': 'application/json' };
  let conversationId: string | undefined;
  for (const message of ['Where do narwhals live?', 'And seals?', 'And otters?', 'And terns?']) {
    provider.reply(`In the north. ${RAIN}`);
    const body = JSON.stringify({ message, conversationId, currentView: 'home' });
    const answer = await server.request('/lumora-global/stream', { method: 'POST', headers, body });
    [, conversationId] = /"conversationId":"(\w+)"/.exec(await answer.text())!;
  }
  await openFromExplorer('narwhals');
  const panel = page.getByRole('dialog', { name: 'Lumora global chat' });
  await expectOnScreen(panel.getByText('Where do narwhals live?').last());
});

test('an imported chat goes on from what was found in it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'found-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const said = [
    'Will it hold?',
    `Yes. ${RAIN}`,
    'Who says so?',
    `Marmots do. ${RAIN}`,
    'Why?',
    `So. ${RAIN}`,
  ];
  const chat = createTestConversation('Roof rack', [...said, 'Really?', `Yes. ${RAIN}`]);
  await writeFile(join(folder, 'conversations.json'), JSON.stringify([chat]));
  await post('/import-openai-export', { directoryPath: folder });
  // The first time, a project is made of it.
  for (const _ of [1, 2]) {
    await openScreen('converters');
    await page.getByRole('searchbox', { name: 'Search your chats' }).fill('marmots');
    await expect.poll(() => page.getByRole('row').count()).toBe(1);
    await page.getByRole('button', { name: 'Continue here' }).click();
    await expectOnScreen(page.locator('[data-message]').filter({ hasText: 'Marmots do' }));
  }
});
