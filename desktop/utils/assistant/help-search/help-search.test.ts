import { mkdtemp, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { HELP_CATEGORIES, type HelpEntry } from '#shared/lumora/help.js';
import { createHelpRoutes } from '../../../routes/help/index.js';
import { startTestServer } from '../../../server/test-server.js';
import { createHelpSearch, type HelpQuery } from './help-search.js';

const folder = await mkdtemp(join(tmpdir(), 'help-'));
afterAll(() => rm(folder, { recursive: true }));
const corpusPath = join(folder, 'help.json');
const help = createHelpSearch({ corpusPath });
const api = await startTestServer(createHelpRoutes({ help }));
let writes = 0;

async function writeCorpus(entries: Partial<HelpEntry>[]) {
  await writeFile(corpusPath, JSON.stringify({ _schema: { version: '1.0.0' }, entries }));
  // Two writes may fall into one step of the file system's clock.
  writes += 1;
  await utimes(corpusPath, writes, writes);
}

const search = async (query: HelpQuery) => (await api.post('/help/search', query)).body;
const find = async (query: HelpQuery) =>
  (await search(query)).results.map(({ id, score }: { id: string; score: number }) => `${id} ${score}`);

const TEMPLATES: Partial<HelpEntry> = {
  id: 'use-templates',
  title: 'Templates',
  tags: ['surface:templates'],
  category: 'task',
};

beforeEach(() =>
  writeCorpus([
    TEMPLATES,
    {
      id: 'roundtable',
      title: 'Many models',
      summary: 'A roundtable of models',
      body: 'Cafés and templates',
    },
    { id: 'canvas', summary: 'Templates lie here', body: 'A panel' },
  ]),
);

test.each<[HelpQuery, string[]]>([
  [{ query: 'What is a roundtable?' }, ['roundtable 5']],
  [{ query: 'templates' }, ['use-templates 5', 'canvas 2']],
  [{ query: 'templates templates' }, ['use-templates 10', 'canvas 4']],
  [{ query: 'models templates' }, ['roundtable 5', 'use-templates 5', 'canvas 2']],
  [{ query: 'panel' }, []],
  [{ query: 'templates', category: 'Task' }, ['use-templates 5']],
  [{ query: 'how is it', limit: 2.5 }, ['canvas 0', 'roundtable 0']],
  [{ limit: -3 }, ['canvas 0']],
])('%j finds %j', async (query, expected) => {
  expect(await find(query)).toEqual(expected);
});

test('the help is read anew when it has changed, and its absence is no failure', async () => {
  expect((await api.get('/help/list')).body).toMatchObject({ count: 3, entries: [TEMPLATES, {}, {}] });
  await writeCorpus(Array.from({ length: 30 }, (_, index) => ({ id: `entry-${index}` })));
  expect(await search({ limit: 50 })).toMatchObject({
    matched: 30,
    totalEntries: 30,
    schemaVersion: '1.0.0',
  });
  expect(await find({ limit: 50 })).toHaveLength(20);
  expect(await find({ limit: 0 })).toHaveLength(5);
  await rm(corpusPath);
  expect(await search({ query: 'entry' })).toEqual({
    results: [],
    totalEntries: 0,
    matched: 0,
    schemaVersion: null,
  });
});

const shipped = createHelpSearch({
  corpusPath: join(import.meta.dirname, '../../../data/help-content.json'),
});

test('every entry of the help can be found and leads on', async () => {
  const entries = await shipped.listAllEntries();
  const ids = entries.map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  for (const { id, category, tags = [], related = [], ...texts } of entries) {
    expect(HELP_CATEGORIES, id).toContain(category);
    expect(tags, id).toContainEqual(expect.stringMatching(/^surface:./));
    expect(ids, id).toEqual(expect.arrayContaining(related));
    expect(texts, id).toMatchObject({
      title: expect.stringMatching(/./),
      summary: expect.stringMatching(/./),
      body: expect.stringMatching(/./),
    });
  }
});

test.each([
  ['How do I add an API key?', 'add-api-key'],
  ['where are my data stored', 'where-data-lies'],
  ['how much does it cost', 'usage-cost'],
  ['Can I delete a project?', 'delete-project'],
  ['What is a keystone?', 'keystones'],
  ['how can I ask several models at once and compare them', 'compare-models'],
  ['Does Kestrelbay send my private data to the cloud?', 'what-leaves-computer'],
  ['how do I turn off memory', 'recall'],
  ['Claude gives an error and does not answer', 'key-problems'],
  ['What can Lumora do?', 'lumora-chat'],
  ['how do I switch to another profile', 'profiles'],
  ['attach a PDF', 'attach-files'],
])('"%s" leads to %s', async (query, id) => {
  const { results } = await shipped.searchHelp({ query, limit: 3 });
  expect(results.map((result) => result.id)).toContain(id);
});
