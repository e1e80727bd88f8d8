/*
 * Checks the timeline tools and the search across projects from the outside, by calling them by
 * name over files written beforehand. The first test follows one timeline through adding, a
 * refused date and filtered lists, so its steps build on each other. The second asks the same
 * question in both scopes.
 */
import { expect, test } from 'vitest';
import { openTools } from './test-tools.js';

test('a model reads the timeline and adds to it', async () => {
  // Both records share the id, and only the superseded one must stay out. The first has no status
  // and is still listed.
  const keystone = { id: 'k', content: 'Born in Hull', eventDate: '1980', eventPrecision: 'year' };
  const approved = [keystone, { ...keystone, content: 'Born in Bath', status: 'superseded' }];
  const { call } = await openTools({
    'memories/Keystone/keystone_index.json': JSON.stringify({ approved }),
  });
  const add = (content: string, eventDate: string) => call('add_timeline_event', { content, eventDate });
  expect(await add('Moved to Cork', '2019-05')).toMatchObject({ success: true });
  // Added after the move to Cork but dated before it, so the lists below prove the order by date.
  await add('Sold the boat', '2018-01-31');
  expect(await add('Moved', 'May 2019')).toEqual({
    error: 'eventDate must be given as YYYY, YYYY-MM or YYYY-MM-DD',
  });

  const list = async (args: object) => {
    const { total, events } = await call('get_timeline', { ...args });
    return [total, ...events.map(({ content }: { content: string }) => content)];
  };
  expect(await list({})).toEqual([3, 'Born in Hull', 'Sold the boat', 'Moved to Cork']);
  // The limit keeps the latest event, and the total still counts all three.
  expect(await list({ limit: 1 })).toEqual([3, 'Moved to Cork']);
  // A bare year as both ends takes in a full date within it, and the query ignores case.
  expect(await list({ from: '2018', to: '2018', query: 'BOAT' })).toEqual([1, 'Sold the boat']);
});

test('a model searches the projects that share a category, and all others when it asks for them', async () => {
  // All three canvases hold the same word, so only the choice of projects can make the results
  // differ.
  const flow = JSON.stringify({ nodes: [{ id: 'n', type: 'memo', data: { content: 'A keel' } }] });
  const projects = ['atlas', 'boats', 'cakes'].map((id) => ({
    id,
    name: id,
    primaryGraphId: id,
    categories: id === 'cakes' ? [] : ['sea'],
  }));
  const files = projects.map(({ id }) => [`memories/Kestrelbay/source/${id}.json`, flow]);
  const { call } = await openTools(Object.fromEntries(files), { projects });
  const search = async (args: object) => {
    const { results } = await call('search_project_graphs', { query: 'keel', ...args });
    return results.map(({ projectName }: { projectName: string }) => projectName);
  };
  // Atlas is the current project and stays out although it has the word. Cakes shares no category
  // and appears only with "all".
  expect(await search({})).toEqual(['boats']);
  expect(await search({ scope: 'all' })).toEqual(['boats', 'cakes']);
});
