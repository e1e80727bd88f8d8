/*
 * Checks that questions about deleted projects outlast a restart and end once the user keeps what
 * is left.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { createProjectRoutes } from './index.js';
import { startProfileServer } from './test-profile-server.js';

const api = await startProfileServer();
const { memoryManager } = api.context;

test('each of several deleted projects is asked about with its own memories, until the user keeps them', async () => {
  const projects = [];
  for (const projectName of ['Boat', 'Shed', 'Garden']) {
    projects.push((await api.post('/projects/create', { projectName })).body);
  }
  const [boat, shed, garden] = projects;
  // One memo can belong to several projects. The larch memo counts for both Boat and Shed, which
  // gives 2, 1 and 0.
  const note = (content: string, ...places: { id: string }[]) =>
    memoryManager.addMemory({ type: 'memo', content, tags: places.map(({ id }) => `project:${id}`) });
  await note('The hull is of larch.', boat);
  await note('Larch for hull and shed', boat, shed);
  for (const { id } of projects) await api.delete(`/projects/${id}`);

  // A new router has an empty set of asked ids, as after a restart. On the first server the
  // deletions have marked all three as asked, so it would return none.
  const startAnew = () => startTestServer(createProjectRoutes(api.context));
  const { body } = await (await startAnew()).get('/projects/open-questions');
  expect(body).toMatchObject([
    { deletedProject: { id: boat.id }, memoryCount: 2, graphId: 'boat' },
    { deletedProject: { id: shed.id }, memoryCount: 1, graphId: 'shed' },
    { deletedProject: { id: garden.id }, memoryCount: 0, graphId: 'garden' },
  ]);
  // Garden has no memories, yet its question is open until it is settled here. Shed is not named
  // and must be asked about again.
  await api.post('/projects/keep', { projectIds: [boat.id, garden.id] });
  expect((await (await startAnew()).get('/projects/open-questions')).body).toMatchObject([
    { deletedProject: { id: shed.id } },
  ]);
});
