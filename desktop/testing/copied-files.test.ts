import { copyFile, readdir } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { startFakeProvider } from './fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', openaiApiKey: 'o', preferredModel: 'claude-sonnet-4-6' },
});

async function post(path: string, content: object) {
  const { status, body } = await api.post(path, content);
  expect(status, `${path} ${JSON.stringify(body)}`).toBeLessThan(300);
  return body;
}

/** Where what is made below is shown. */
const LISTS = [
  '/archived-memories',
  '/bio/list',
  '/content/pieces',
  '/context-relevant?query=seals',
  '/converter/sources',
  '/ideas',
  '/interests',
  '/keystone2/list?scope=global',
  '/list-ingested-documents',
  '/lumora-global/conversations',
  '/memory-search?q=seals',
  '/notebook/tree?profileId=tester',
  '/past-conversations',
  '/projects/list',
  '/projects/search-graphs?q=seals',
  '/roundtable/transcripts',
  '/scheduled-tasks',
  '/scratchpad/list',
  '/timeline/events',
  '/todos',
  '/tweet-drafts',
];

async function fillProfile() {
  const { id: projectId, primaryGraphId: graphId } = await post('/projects/create', { projectName: 'Boat' });
  const nodes = [{ id: 'n1', type: 'memo', data: { content: 'Where seals sleep' } }];
  await post('/persist-graph', { graphId, graph: { nodes, edges: [] } });
  await post('/bio', { title: 'For the club' });
  await post('/content/pieces', { writingType: 'blog', draft: '# Seals' });
  await post('/ideas', { summary: 'A raft' });
  await post('/interests', { title: 'Boats' });
  await post('/keystone2/propose', { content: 'Loves tea', category: 'rule' });
  await post('/ingest-document', { sourceName: 'seals.txt', content: 'Of seals', contentNature: 'personal' });
  await post('/notebook/pages', { profileId: 'tester', domain: 'Sea', title: 'Seals', content: 'Grey' });
  await post('/scheduled-tasks', { name: 'Weather', code: '', schedule: '0 6 * * *' });
  await post('/scratchpad/write', { key: 'tide', content: 'low' });
  await post('/timeline/events', { content: 'Moved', eventDate: '1999', eventPrecision: 'year' });
  await post('/todos', { text: 'Buy rope' });
  await post('/tweet-drafts', { text: 'Ahoy' });
  for (const to of ['openai', 'anthropic', 'anthropic']) provider.reply('On the ice. '.repeat(20), { to });
  const place = { currentGraphId: graphId, currentProjectId: projectId };
  await post('/roundtable/run', { ...place, message: 'Where do seals go?', roundtableConfig: { gpt: true } });
  provider.reset();
  provider.reply('In the sea.');
  const question = { message: 'Where do seals sleep?', currentView: 'home' };
  const headers = { 'content-type': 'application/json' };
  const answer = { method: 'POST', headers, body: JSON.stringify(question) };
  await (await api.request('/lumora-global/stream', answer)).text();
  await expect
    .poll(async () => JSON.stringify((await api.get('/memory-search?q=In the sea')).body))
    .toContain('In the sea.');
}

async function copyFiles() {
  const entries = await readdir(api.profileDir, { recursive: true, withFileTypes: true });
  for (const { parentPath, name } of entries.filter((entry) => entry.isFile())) {
    const { name: stem, ext } = parse(name);
    const copies = [`${stem} (Ana's conflicted copy 2027-01-03)`];
    // An agent may have named a note so.
    if (!parentPath.endsWith('.scratchpad')) copies.push(`${stem}-LAPTOP`);
    for (const copy of copies) await copyFile(join(parentPath, name), join(parentPath, copy + ext));
  }
}

const readLists = async () =>
  Object.fromEntries(
    await Promise.all(LISTS.map(async (path) => [path, JSON.stringify((await api.get(path)).body)])),
  );

test('copies that a sync service has put beside all files stand in no list', async () => {
  await fillProfile();
  const before = await readLists();
  await copyFiles();
  expect(await readLists()).toEqual(before);
});
