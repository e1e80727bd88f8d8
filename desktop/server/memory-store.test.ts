import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createGraphRoutes } from '../routes/projects/graphs.js';
import { createNotebookResolver } from '../utils/notebook/notebook-resolver.js';
import { openMemoryStore } from './memory-store.js';
import { createFallbackProjectIndex, summarizeProjects } from './project-index.js';
import { startTestServer } from './test-server.js';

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

  const api = await startTestServer(createGraphRoutes({ memoryManager, debugLog: () => {} }));
  const refusal = { status: 503, body: { error: 'The memory store is not available' } };
  expect(await api.get('/graph/garden')).toEqual(refusal);
  expect(await api.get('/graphs/list')).toEqual(refusal);
  const graph = { nodes: [], edges: [] };
  expect(await api.post('/persist-graph', { graphId: 'garden', graph })).toEqual(refusal);
});

test('a damaged list of projects is kept beside the new one', async () => {
  await writeFile(join(dataRoot, 'projects_index.json'), '[{"id": "p1", "na');
  expect(await projectIndex.loadProjectsIndex()).toEqual({ projects: [] });
  await projectIndex.saveProjectsIndex({ projects: [] });
  const kept = (await readdir(dataRoot)).find((name) => name.includes('.damaged-'));
  expect(await readFile(join(dataRoot, kept!), 'utf8')).toBe('[{"id": "p1", "na');
});

test('folder names of projects stay apart', () => {
  const base = projectIndex.generateFolderName(' Bees & Honey! ');
  const taken = ['bees-honey', 'bees-honey-1'].map((folderName) => ({
    id: folderName,
    name: '',
    folderName,
  }));
  expect(projectIndex.ensureUniqueFolderName(base, taken)).toBe('bees-honey-2');
});

test('a notebook page joins the search results as plain text', async () => {
  const createdAt = '2026-01-01T00:00:00.000Z';
  const resolvePage = createNotebookResolver({
    activeProfileId: 'anna',
    notebookManager: {
      getPage: async (profileId, id) =>
        profileId === 'anna'
          ? { id, createdAt, content: `<p>Honey</p>\n<b>is</b> sweet${'.'.repeat(2000)}` }
          : null,
    },
  });
  const hit = await resolvePage('n1');
  expect(hit).toMatchObject({ id: 'nb_n1', timestamp: createdAt, tags: ['notebook', 'domain:unknown'] });
  expect(hit?.content).toMatch(/^\[Notebook: Untitled\] Honey is sweet\.{986}$/);
});
