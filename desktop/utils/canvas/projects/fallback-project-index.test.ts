/*
 * Runs the fallback index against a real temporary folder, which both tests share and which is
 * removed at the end. One test covers a list that cannot be parsed, the other the making of folder
 * names.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createFallbackProjectIndex } from './fallback-project-index.js';

const dataRoot = await mkdtemp(join(tmpdir(), 'projects-'));
afterAll(() => rm(dataRoot, { recursive: true }));
const projectIndex = createFallbackProjectIndex(dataRoot);

test('a damaged list of projects is kept beside the new one', async () => {
  // The JSON breaks off inside a key, so parsing fails before the shape is looked at.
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
  // The plain name and the suffix 1 are both taken, which leaves 2.
  expect(projectIndex.ensureUniqueFolderName(base, taken)).toBe('bees-honey-2');
});
