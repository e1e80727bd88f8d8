/*
 * Checks the search through project graphs against data that is set up once, before the tests, and
 * only read by them. Totals and order follow from these graphs, so another one with the word
 * `keel` would change the expected numbers.
 */
import { expect, test } from 'vitest';
import type { GraphSearchMatch } from '#shared/graph/graph-search.js';
import { startProfileServer } from './test-profile-server.js';

const { get, context } = await startProfileServer();
const { memoryManager, projectIndexUtils } = context;

type Entry = { archived?: boolean; categories?: string[] };

/**
 * Saves the graph under the project's name and then lists the project with that name as its main
 * graph, which ties the two together.
 */
async function addProject(name: string, nodes: object[], entry: Entry = {}) {
  const id = `id-${name}`;
  await memoryManager.saveGraphDefinition(name, { nodes, edges: [] });
  await projectIndexUtils.updateProjectsIndex((index) => {
    index.projects.push({ id, name, primaryGraphId: name, ...entry });
    return index;
  });
}

const say = (content: string) => ({ id: 'n', type: 'claudeResponse', data: { content } });
const search = async (query: string) => (await get(`/projects/search-graphs?${query}`)).body;
const listProjects = (results: GraphSearchMatch[]) => [
  ...new Set(results.map(({ projectName }) => projectName)),
];

await addProject(
  'boats',
  [
    {
      id: 'a',
      data: { content: 'The KEEL is new', text: 'keel', title: `keel ${'x'.repeat(195)}`, label: 'Keel' },
    },
    say(`${'a'.repeat(60)}keel${'b'.repeat(240)}`),
  ],
  { categories: ['sea'] },
);
// This graph has 31 nodes with the word, yet takes up just ten places in the results below.
await addProject('anchors', [say('A keel'), ...Array.from({ length: 30 }, () => say('keel'))], {
  categories: ['sea', 'iron'],
});
await addProject('cakes', [say('No keel here')]);
await addProject('old', [say('keel')], { archived: true });
// Belongs to no project, and so, like the archived one, must not be found.
await memoryManager.saveGraphDefinition('nobodys', { nodes: [say('keel')], edges: [] });

test('finds the words in the flows of projects, the best places first', async () => {
  // The query is trimmed but keeps its capital. The 15 matches are ten from `anchors`, four from
  // `boats` and one from `cakes`; `limit` shortens the results to 13 and leaves the total alone.
  const { results, ...found } = await search('q=%20Keel%20&limit=13');
  expect(found).toEqual({
    query: 'Keel',
    totalScanned: 3,
    totalMatches: 15,
    scopedTo: 'all',
    targetCategoryIds: [],
  });
  expect(listProjects(results)).toEqual(['anchors', 'boats', 'cakes']);
  expect(results.slice(10)).toEqual([
    {
      graphId: 'boats',
      projectId: 'id-boats',
      projectName: 'boats',
      nodeId: 'a',
      nodeType: 'unknown',
      field: 'content',
      snippet: 'The KEEL is new',
      score: 4,
    },
    expect.objectContaining({ projectName: 'cakes', score: 4 }),
    expect.objectContaining({ snippet: `…${'a'.repeat(50)}keel${'b'.repeat(50)}…`, score: 3 }),
  ]);
  // Without the limit the two weakest matches follow, at places 13 and 14.
  expect((await search('q=keel')).results.slice(13)).toMatchObject([
    { field: 'title', score: 2 },
    { field: 'label', score: 2 },
  ]);
});

// A category counts only with `scope=category`. If none is given, those of the current project are
// used: `boats` has `sea`, which `anchors` shares, while `cakes` has none and so finds nothing.
test.each([
  ['scope=all&categoryId=iron', ['anchors', 'boats', 'cakes']],
  ['scope=category&categoryId=iron', ['anchors']],
  ['scope=category&currentProjectId=id-boats', ['anchors', 'boats']],
  ['scope=category&currentProjectId=id-boats&excludeCurrentProject=1', ['anchors']],
  ['currentProjectId=id-boats&excludeCurrentProject=true', ['anchors', 'cakes']],
  ['scope=category&currentProjectId=id-cakes', []],
])('%s', async (scope, names) => {
  expect(listProjects((await search(`q=keel&${scope}`)).results)).toEqual(names);
});

test('one letter is not searched for', async () => {
  // Nothing is scanned, and the answer has no `scopedTo` or `targetCategoryIds`.
  expect(await search('q=k')).toEqual({ query: 'k', results: [], totalScanned: 0, totalMatches: 0 });
});
