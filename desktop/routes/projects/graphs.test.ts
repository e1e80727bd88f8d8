/*
 * Runs the graph, wizard and registration routes against one profile server on a real folder. Some
 * tests go round the API and read or write files in that folder, to see what was stored or to play
 * a state from before the start. The server and its memory manager are shared by the whole file,
 * so graph ids such as `trip`, `slow` and `talk` differ between tests, and later lists also hold
 * projects of earlier ones.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startProfileServer } from './test-profile-server.js';

const api = await startProfileServer();
const { profileDir } = api;
const memoryPath = join(profileDir, 'memories');

test('a graph comes back as it was saved', async () => {
  // The umlauts and the emoji show that the text survives the way to the disk and back, and
  // `viewport` that fields the route does not check are kept.
  const graph = { nodes: [{ id: 'a', data: { text: 'Grüße 🌊' } }], edges: [], viewport: { zoom: 2 } };
  expect(await api.post('/persist-graph', { graphId: 'trip', graph, isImported: true })).toEqual({
    status: 200,
    body: { success: true, message: 'Graph trip saved to Memory Hub.' },
  });
  expect(await api.get('/graph/trip')).toEqual({
    status: 200,
    body: { graph, savedAt: expect.any(Number) },
  });
  // Both fields are there but neither is an array. The file is read after this refusal, so the
  // test also shows that the refused graph has not replaced the stored one.
  const odd = { graphId: 'trip', graph: { nodes: {}, edges: '[]' } };
  expect(await api.post('/persist-graph', odd)).toMatchObject({ status: 400 });
  expect((await api.get('/graphs/list')).body).toContain('trip');
  const file = await readFile(join(memoryPath, 'Kestrelbay', 'imported', 'trip.json'), 'utf8');
  expect(JSON.parse(file)).toEqual(graph);
});

// `saves` counts the saves of each window. After `first: 2, second: 1`, a request with `first: 1`
// brings nothing new and gets a 409. The one with `first: 1, third: 1` is behind on `first` too,
// but holds a save by `third` that the stored graph lacks, so it is taken.
test('a slow request does not put an older state in the place of a newer one', async () => {
  const save = (x: number, saves: object) =>
    api.post('/persist-graph', { graphId: 'slow', graph: { nodes: [{ id: 'a', x }], edges: [], saves } });
  await save(2, { first: 2, second: 1 });
  expect((await save(1, { first: 1 })).status).toBe(409);
  expect((await api.get('/graph/slow')).body.graph.nodes).toEqual([{ id: 'a', x: 2 }]);
  await save(3, { first: 1, third: 1 });
  expect((await api.get('/graph/slow')).body.graph.nodes).toEqual([{ id: 'a', x: 3 }]);
});

test('what was made from a message is forgotten once it is deleted on the canvas', async () => {
  // Gathers the conversations that the memory manager reports as deleted. The listener stays on
  // after this test, which does no harm as the array is its own.
  const told: string[] = [];
  api.context.memoryManager.onDeleted(({ conversations }) => told.push(...conversations));
  const question = { id: 'q', type: 'claudeInput', data: { userMessage: 'Should I leave Tom?' } };
  const answer = { id: 'a', type: 'claudeResponse', data: { content: 'Let us think' } };
  const next = { id: 'n', type: 'claudeInput', data: {} };
  const save = (graphId: string, nodes: object[]) =>
    api.post('/persist-graph', { graphId, graph: { nodes, edges: [] } });
  // `next` has no message yet, so its absence from the second save does not count as a deletion,
  // and neither does the added answer. Nothing is told until the third save, which lacks `a`.
  await save('talk', [question, next]);
  await save('talk', [question, answer]);
  expect(told).toEqual([]);
  await save('talk', [question]);
  expect(told).toEqual(['talk']);
  // After a restart, the first save may be that of the deletion.
  await writeFile(
    join(memoryPath, 'Kestrelbay', 'imported', 'early.json'),
    JSON.stringify({ nodes: [question] }),
  );
  // Reading the graph is what lets the server know of `q`. Without this, the empty save would have
  // nothing to be compared with, and no deletion would be told.
  await api.get('/graph/early');
  await save('early', []);
  expect(told).toEqual(['talk', 'early']);
});

const UNSAFE = 'Identifier must be a safe Windows filename component';
const INCOMPLETE = 'graphId and graph object with nodes and edges are required.';

// The first three fail on their shape, before the id is looked at. The last two are well formed
// and fail on the id alone: one would leave the folder, the other is a device name that Windows
// reserves.
test.each([
  [{ graphId: 'a', graph: { nodes: [] } }, INCOMPLETE],
  [{ graph: { nodes: [], edges: [] } }, INCOMPLETE],
  [{ graphId: 'a', graph: 'text' }, INCOMPLETE],
  [{ graphId: '../a', graph: { nodes: [], edges: [] } }, UNSAFE],
  [{ graphId: 'nul', graph: { nodes: [], edges: [] } }, UNSAFE],
])('refuses to save %j', async (request, error) => {
  expect(await api.post('/persist-graph', request)).toEqual({ status: 400, body: { error } });
});

test('an unknown graph is missing, and an unsafe id is refused', async () => {
  expect(await api.get('/graph/unknown')).toEqual({ status: 404, body: { error: 'Graph not found' } });
  // Each letter is harmless, so it is the length that is refused. In the next line the slash is
  // encoded, which keeps the id in one segment of the path: it reaches the route and is decoded
  // there.
  expect(await api.get(`/graph/${'a'.repeat(129)}`)).toEqual({ status: 400, body: { error: UNSAFE } });
  expect(await api.get('/graph/..%2Fsecret')).toEqual({ status: 400, body: { error: UNSAFE } });
});

test('the profile wizard becomes the canvas of its project and knows an existing profile', async () => {
  const { body: project } = await api.post('/projects/create', { projectName: 'About me' });
  const createWizard = () => api.post('/graphs/create-profile-wizard', { projectId: project.id });
  // The first question is the place where the wizard shows whether it has found a profile.
  const readQuestion = async () => {
    const { body } = await api.get('/graph/about-me-profile-wizard');
    return body.graph.nodes.find(({ id }: { id: string }) => id === 'wizard-q1-1').data.content;
  };
  expect(await createWizard()).toEqual({
    status: 200,
    body: {
      success: true,
      graphId: 'about-me-profile-wizard',
      name: 'Profile Wizard',
      description: 'Conversational guided interview to build the user profile',
      projectId: project.id,
    },
  });
  expect(await readQuestion()).toMatch(/^To begin/);

  // The profile is written after the first wizard was made. Making it again must put a new canvas
  // under the same graph id, with another opening, and must leave one project, not two.
  const profile = { kestrelbAY_profile: { core_profile: { name: 'Ada' } } };
  await mkdir(join(profileDir, 'profile'), { recursive: true });
  await writeFile(join(profileDir, 'profile', 'kestrelbAY-profile.json'), JSON.stringify(profile));
  await createWizard();
  expect(await readQuestion()).toMatch(/^It looks like you have an existing user profile/);
  const { body: projects } = await api.get('/projects/list');
  expect(projects).toMatchObject([{ id: project.id, primaryGraphId: 'about-me-profile-wizard' }]);
});

test('agents register one project per folder and can correct it', async () => {
  const register = async (project: object) => (await api.post('/project-register', project)).body;
  const first = await register({ name: 'Boat', folder: '/boat', description: 'wood' });
  expect(first.message).toBe(`Registered new project Boat (id: ${first.projectId}).`);
  // The folder decides which project is meant, so the new name is a correction. The description is
  // left out here and must stay `wood`.
  const again = await register({ name: 'Big boat', folder: '/boat' });
  expect(again).toMatchObject({
    projectId: first.projectId,
    message: `Updated project Big boat (id: ${first.projectId}).`,
  });
  const info = await api.get(`/project-info/${first.projectId}`);
  expect(info.body).toEqual({
    name: 'Big boat',
    folder: '/boat',
    description: 'wood',
    taggedMemories: 0,
    lastUpdated: expect.any(String),
  });

  // Without a folder there is nothing to match by, so each registration makes a project of its
  // own.
  const loose = await Promise.all([register({ name: 'One' }), register({ name: 'Two' })]);
  expect(loose[0].projectId).not.toBe(loose[1].projectId);
  // Both requests run at once. If looking for the folder and adding the project were not one step,
  // each could miss the other and two projects would come of it.
  const crew = await Promise.all([1, 2].map(() => register({ name: 'Crew', folder: '/crew' })));
  expect(crew[0].projectId).toBe(crew[1].projectId);
  const { body: list } = await api.get('/project-list-mcp');
  // Sorted, as the order of projects registered at the same time is not settled.
  expect(list.map(({ name }: { name: string }) => name).sort()).toEqual(['Big boat', 'Crew', 'One', 'Two']);
  expect(await api.get('/project-info/none')).toEqual({
    status: 404,
    body: { error: 'Project none not found' },
  });
});
