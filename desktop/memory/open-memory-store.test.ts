import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createGraphRoutes } from '../routes/projects/graphs.js';
import { startTestServer } from '../server/test-server.js';
import {
  createFallbackProjectIndex,
  summarizeProjects,
} from '../utils/canvas/projects/fallback-project-index.js';
import { openMemoryStore } from './open-memory-store.js';

const dataRoot = await mkdtemp(join(tmpdir(), 'stores-'));
afterAll(() => rm(dataRoot, { recursive: true }));
const projectIndex = createFallbackProjectIndex(dataRoot);

test('without a memory store, reads are empty and routes say that it is missing', async () => {
  await projectIndex.saveProjectsIndex({ projects: [{ id: 'p1', name: 'Garden', folderName: 'garden' }] });
  const memoryManager = openMemoryStore({
    module: undefined,
    baseMemoryPath: dataRoot,
    getActiveProjects: () => summarizeProjects(projectIndex),
    debugLog: () => {},
  });
  expect(await memoryManager.getMemories()).toEqual([]);
  expect(await memoryManager.getActiveProjects()).toMatchObject([{ id: 'p1', primaryGraphId: 'garden' }]);

  const api = await startTestServer(createGraphRoutes({ memoryManager, projectIndexUtils: projectIndex }));
  const refusal = { status: 503, body: { error: 'The memory store is not available' } };
  expect(await api.get('/graph/garden')).toEqual(refusal);
  expect(await api.get('/graphs/list')).toEqual(refusal);
  const graph = { nodes: [], edges: [] };
  expect(await api.post('/persist-graph', { graphId: 'garden', graph })).toEqual(refusal);
});
