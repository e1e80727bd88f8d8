import { mkdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { startFakeProvider } from './fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
});
const CHATS = 'memories/Lumora/global-chats';

async function post(path: string, content: object) {
  const { status, body } = await api.post(path, content);
  expect(status, `${path} ${JSON.stringify(body)}`).toBeLessThan(300);
  return body;
}

/** While `work` runs, a folder lies in the place of a file or the other way round, so that nobody can read it. */
async function whileUnreadable<Result>(path: string, work: () => Promise<Result>): Promise<Result> {
  const place = join(api.profileDir, path);
  const aside = `${place}.aside`;
  const isFolder = (await stat(place)).isDirectory();
  await rename(place, aside);
  await (isFolder ? writeFile(place, '') : mkdir(place));
  try {
    return await work();
  } finally {
    await rm(place, { recursive: true });
    await rename(aside, place);
  }
}

/** Answers the id of the conversation. */
async function askLumora(question: object): Promise<string> {
  const headers = { 'content-type': 'application/json' };
  const body = JSON.stringify(question);
  const answer = await api.request('/lumora-global/stream', { method: 'POST', headers, body });
  return /"conversationId":"(\w+)"/.exec(await answer.text())?.[1] ?? '';
}

/** On a canvas of its own, and leaves a to-do and an idea. */
async function talkOf(animals: string) {
  const { id, primaryGraphId: graphId } = await post('/projects/create', { projectName: `My ${animals}` });
  const viewContext = { graphId };
  const question = { message: `Where do ${animals} sleep?`, currentView: 'flows', viewContext };
  provider.reply('In the sea.');
  const chatId = await askLumora({ ...question, currentProjectId: id });
  const said = `The ${animals} sleep`;
  await post('/todos', { text: 'Wake them', conversationId: graphId, extractorMessage: said });
  await post('/ideas', { summary: 'A bed', sourceConversationId: graphId, originalContext: said });
  return { id, graphId, chatId };
}

test.each([
  ['to-dos', 'todos.json', '/todos', { text: 'Buy tea' }, '/todos'],
  ['ideas', 'ideas.json', '/ideas', { summary: 'A boat' }, '/ideas'],
  ['interests', 'interests.json', '/interests', { title: 'Boats' }, '/interests'],
  ['bios', 'profile/bios', '/bio', { title: 'For the club' }, '/bio/list'],
  ['tweets', 'profile/tweet-drafts/pending', '/tweet-drafts', { text: 'Ahoy' }, '/tweet-drafts'],
  [
    'documents',
    'memories/ingested-documents/documents_index.json',
    '/ingest-document',
    { sourceName: 'tides.txt', content: 'High at noon', contentNature: 'reference' },
    '/list-ingested-documents',
  ],
  [
    'tasks',
    'profile/scheduled-tasks.json',
    '/scheduled-tasks',
    { name: 'Tea', code: '1', schedule: '0 9 * * *' },
    '/scheduled-tasks',
  ],
  ['chats', CHATS, '/lumora-global/conversations', {}, '/lumora-global/conversations'],
])('%s that cannot be read do not pass for none', async (_name, place, path, item, list) => {
  await post(path, item);
  const before = await api.get(list);
  expect(await whileUnreadable(place, () => api.get(list))).toMatchObject({
    status: 500,
    body: { error: expect.any(String) },
  });
  expect(await api.get(list)).toEqual(before);
});

test('money that was spent does not pass for none', async () => {
  await talkOf('seals');
  await expect.poll(async () => (await api.get('/usage/summary')).body.totalCalls).toBeGreaterThan(0);
  const month = `${new Date().toISOString().slice(0, 7)}.jsonl`;
  for (const place of ['', month]) {
    const ask = () => api.get('/usage/summary');
    expect(await whileUnreadable(join('profile/usage-logs', place), ask)).toMatchObject({ status: 500 });
  }
});

test.each([
  ['to-dos', 'otters', () => 'todos.json'],
  ['ideas', 'badgers', () => 'ideas.json'],
  ['a chat', 'beavers', (chatId: string) => `${CHATS}/${chatId}.json`],
])(
  'what was said is forgotten in %s as well, or the user hears that it is not',
  async (_name, animals, placeOf) => {
    const { id, graphId, chatId } = await talkOf(animals);
    const place = placeOf(chatId);
    expect(await readFile(join(api.profileDir, place), 'utf8')).toContain(`${animals} sleep`);
    const forget = async () => (await api.post(`/projects/${id}/forget`, { graphId })).status;
    await whileUnreadable(place, async () => {
      const { status } = await api.delete(`/projects/${id}`);
      expect([status, await forget()]).toContain(500);
    });
    expect(await forget()).toBe(200);
    const left = await readFile(join(api.profileDir, place), 'utf8').catch(() => '');
    expect(left).not.toContain(`${animals} sleep`);
  },
);

test('a question in a chat that cannot be read begins no other one', async () => {
  const { chatId } = await talkOf('walruses');
  const ask = () => askLumora({ message: 'And seals?', currentView: 'home', conversationId: chatId });
  expect(await whileUnreadable(`${CHATS}/${chatId}.json`, ask)).toBe('');
  provider.reply('On ice.');
  expect(await ask()).toBe(chatId);
});
